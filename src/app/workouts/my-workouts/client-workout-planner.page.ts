/*
 * Shows a client's workout days under a bar of tabs. One `WorkoutDays` object is shared by the tab
 * bar, the list and the text for an empty list, so picking a tab reaches all three through its
 * signals. The constructor may preselect a tab from the address, and `ngOnEnter` then enters the
 * list.
 */
import { Component, computed, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { BasePage } from '@core/page/base-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { WorkoutDays } from '../workout-days/workout-days';
import { WorkoutDaysComponent } from '../workout-days/workout-days.component';

/** The signed-in client's upcoming and past workouts. */
@Component({
  selector: 'app-client-workout-planner',
  imports: [PageHeaderComponent, SegmentComponent, WorkoutDaysComponent],
  template: `
    <app-page-header title="Workout Plans">
      <app-segment slot="below" [options]="days.tabs" [chosen]="days.tab()" (pick)="days.show($event)" />
    </app-page-header>
    <app-workout-days [days]="days" [text]="text()" (openPlan)="days.open($event)" />
  `,
})
export default class ClientWorkoutPlannerPage extends BasePage {
  protected readonly days = new WorkoutDays();
  protected readonly text = computed(() => {
    const { title } = this.days.tabs.find(({ key }) => key === this.days.tab()) ?? this.days.tabs[0];
    return `You have no ${title.toLowerCase()} workouts`;
  });

  constructor() {
    super();
    this.enterOnReturn();
    const tab = inject(ActivatedRoute).snapshot.queryParamMap.get('tab');
    const found = this.days.tabs.find(({ key }) => key === tab);
    // Only a key that matches one of the tabs is set, so a missing or unknown `tab` parameter
    // leaves the initial tab in place.
    if (found) this.days.tab.set(found.key);
  }

  ngOnEnter(): Promise<void> {
    return this.days.list.enter();
  }
}
