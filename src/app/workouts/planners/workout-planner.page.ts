import { Component, viewChild } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { WorkoutExercises } from '../library/exercises/workout-exercises.component';

/** What the business trains its clients by. */
@Component({
  selector: 'app-workout-planner',
  imports: [PageHeaderComponent, WorkoutExercises],
  template: `
    <app-page-header title="Workout Planner" />
    <app-workout-exercises />
  `,
})
export default class WorkoutPlannerPage extends BasePage {
  protected readonly exercises = viewChild.required(WorkoutExercises);

  ngOnEnter(): Promise<void> {
    return this.exercises().list.enter();
  }
}
