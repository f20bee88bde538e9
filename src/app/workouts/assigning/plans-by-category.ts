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
  /** How many of its plans are chosen. */
  readonly selected: Signal<number>;
}

/**
 * The business's plans by their categories, those without one last, to choose one or many. All are read at once, each
 * category by itself: one that can't be read isn't empty, and `open` asks for it again. `app-list-frame` draws it. Make it
 * in a field of a component.
 */
export class PlansByCategory implements ShownList {
  readonly #categories = inject(ServiceCateService);
  readonly #workouts = inject(WorkoutService);
  readonly #all = new Choices<PlanCategory>('workout categories', () => this.#read());

  readonly rows = this.#all.rows.asReadonly();
  readonly isLoaded = this.#all.isLoaded;
  readonly hasFailed = this.#all.hasFailed;
  readonly refusal = this.#all.refusal;
  readonly isEmpty = signal(false);
  readonly hasMore = signal(false);
  readonly text = signal('');
  readonly more = () => undefined;

  /** `chosen` has the ids of the plans that are chosen. */
  constructor(private readonly chosen: Signal<readonly string[]>) {}

  readonly refresh = async (): Promise<void> => {
    await this.#all.load();
    await Promise.all(this.rows().map(({ plans }) => plans.load()));
  };

  /** The plans of a category; nothing when they can't be read. */
  async open({ plans }: PlanCategory): Promise<readonly WorkoutModel[] | null> {
    if (!plans.isLoaded()) await plans.load();
    return plans.isLoaded() ? plans.rows() : null;
  }

  async #read(): Promise<readonly PlanCategory[]> {
    const categories = await lastValueFrom(this.#categories.getAll('workout'));
    const order = ({ order = 0 }: ServiceCategory) => Number(order);
    const others = { id: ServiceConstants.OTHER_CATEGORY_ID, name: 'Others' };
    return [...categories.toSorted((one, other) => order(one) - order(other)), others].map((category) =>
      this.#toCategory(category),
    );
  }

  #toCategory({ id, name }: Pick<ServiceCategory, 'id' | 'name'>): PlanCategory {
    const asked = id === ServiceConstants.OTHER_CATEGORY_ID ? undefined : id;
    const plans = new Choices(`plans of ${name}`, () =>
      lastValueFrom(this.#workouts.getWorkoutsInCategory(asked)),
    );
    const selected = computed(() => {
      const chosen = new Set(this.chosen());
      return plans.rows().filter((plan) => chosen.has(plan.id)).length;
    });
    return { id, name, plans, selected };
  }
}
