import { inject, signal } from '@angular/core';
import { PagedList } from '@core/data/paged-list';
import { trainingDay, toDay } from '@core/records/days';
import { compare } from '@core/records/objects';
import { NutritionPlanModel } from '../nutrition-plan.model';
import { NutritionService } from '../nutrition.service';

type Tab = 'upcoming' | 'past';

/** The plans of a tab, earliest day first. Today counts as upcoming. Plans without a day come last on the "Past" tab. */
export function plansOf(
  plans: readonly NutritionPlanModel[],
  tab: Tab,
  today: string,
): readonly NutritionPlanModel[] {
  return plans
    .map((plan) => ({ plan, day: toDay(plan.assigned_date) }))
    .filter(({ day }) => day >= today === (tab === 'upcoming'))
    .sort((a, b) => Number(!a.day) - Number(!b.day) || compare(a.day, b.day))
    .map(({ plan }) => plan);
}

/**
 * The plans of client `clientId`, or of the signed-in client if absent, for `app-nutrition-days`. Create it in a field of a
 * page, as it injects services.
 */
export class NutritionDays {
  readonly #nutritions = inject(NutritionService);

  readonly tabs = [
    { key: 'upcoming', title: 'Upcoming' },
    { key: 'past', title: 'Past' },
  ] as const;
  readonly tab = signal<Tab>('upcoming');
  readonly list = new PagedList({
    load: () =>
      this.clientId
        ? this.#nutritions.getClientNutritions(this.clientId())
        : this.#nutritions.getMyNutritionPlans(),
    record: NutritionPlanModel,
    dependsOn: () => this.clientId?.(),
    idOf: ({ key }) => key,
    isQuiet: true,
    arrange: (plans) => plansOf(plans, this.tab(), trainingDay()),
  });

  constructor(private readonly clientId?: () => string) {}

  show(tab: Tab): void {
    this.tab.set(tab);
    // The Past tab starts at its end.
    if (tab !== 'past') this.list.showTop();
  }
}
