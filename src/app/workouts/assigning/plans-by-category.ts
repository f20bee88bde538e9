import { type Signal, computed, inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { Choices } from '@core/data/choices';
import type { ShownList } from '@core/data/shown-list';
import type { ServiceCategory } from '@app/catalogue/catalogue.state';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import type { WorkoutModel } from '../workout.model';
import { WorkoutService } from '../workout.service';

export interface PlanCategory extends Pick<ServiceCategory, 'id' | 'name'> {
  readonly plans: Choices<WorkoutModel>;
  /** The number of selected plans. */
  readonly selected: Signal<number>;
}

/**
 * The business's plans by category, for selecting one or more. Those without a category come last. Categories
 * load separately, so that one that fails isn't mistaken for an empty one; `open` tries it again. Create this
 * in a field of a component, and show it with `app-list-frame`.
 */
export class PlansByCategory implements ShownList {
  readonly #categories = inject(ServiceCateService);
  readonly #workouts = inject(WorkoutService);
  readonly #all = new Choices<PlanCategory>('workout categories', () => this.#load());

  readonly rows = this.#all.rows.asReadonly();
  readonly isLoaded = this.#all.isLoaded;
  readonly hasFailed = this.#all.hasFailed;
  readonly refusal = this.#all.refusal;
  readonly isEmpty = signal(false);
  readonly hasMore = signal(false);
  readonly text = signal('');
  readonly more = () => undefined;

  /** `chosen` has the ids of the selected plans. */
  constructor(private readonly chosen: Signal<readonly string[]>) {}

  readonly refresh = async (): Promise<void> => {
    await this.#all.load();
    await Promise.all(this.rows().map(({ plans }) => plans.load()));
  };

  /** Returns the plans of a category, or null if loading fails. */
  async open({ plans }: PlanCategory): Promise<readonly WorkoutModel[] | null> {
    if (!plans.isLoaded()) await plans.load();
    return plans.isLoaded() ? plans.rows() : null;
  }

  async #load(): Promise<readonly PlanCategory[]> {
    const categories = await lastValueFrom(this.#categories.getAll('workout'));
    const order = ({ order = 0 }: ServiceCategory) => Number(order);
    const others = { id: ServiceConstants.OTHER_CATEGORY_ID, name: 'Others' };
    return [...categories.toSorted((a, b) => order(a) - order(b)), others].map((category) =>
      this.#toCategory(category),
    );
  }

  #toCategory({ id, name }: Pick<ServiceCategory, 'id' | 'name'>): PlanCategory {
    const categoryId = id === ServiceConstants.OTHER_CATEGORY_ID ? undefined : id;
    const plans = new Choices(`${name} plans`, () =>
      lastValueFrom(this.#workouts.getWorkoutsInCategory(categoryId)),
    );
    const selected = computed(() => {
      const chosen = new Set(this.chosen());
      return plans.rows().filter((plan) => chosen.has(plan.id)).length;
    });
    return { id, name, plans, selected };
  }
}
