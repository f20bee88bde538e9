/*
 * Shows the plans of the category in the route and refreshes them through `enter` when the page is
 * entered. The id is read once from the route snapshot, or is empty if missing.
 */
import { Component, inject, viewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { BasePage } from '@core/page/base-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';
import { WorkoutPlans } from './workout-plans.component';

@Component({
  selector: 'app-workout-plan-listing',
  imports: [PageHeaderComponent, WorkoutPlans],
  template: `
    <app-page-header title="Workout Planner" [back]="back" />
    <app-workout-plans [catId]="id" />
  `,
})
export default class WorkoutPlanListing extends BasePage {
  readonly #nav = inject(NavService);
  protected readonly id = inject(ActivatedRoute).snapshot.paramMap.get('id') ?? '';
  protected readonly plans = viewChild.required(WorkoutPlans);

  ngOnEnter(): Promise<void> {
    return this.plans().enter();
  }

  /**
   * Without the `tab` parameter, a newly created planner would open on its exercises.
   */
  protected readonly back = (): unknown =>
    this.#nav.navigateBack('/workout-planner', { queryParams: { tab: 'plans' } });
}
