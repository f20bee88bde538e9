import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline, chevronForward, closeOutline, trophyOutline } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { isTrue } from '@core/records/numbers';
import { DayListComponent } from '@core/ui/day-list/day-list.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import type { AssignedWorkoutDayItem, PlanDayItem, RestDayItem } from './day-items';
import type { WorkoutDays } from './workout-days';

addIcons({ checkmarkOutline, chevronForward, closeOutline, trophyOutline });

/** The days of a client's training: what is done, what is still to be done, and when to rest. */
@Component({
  selector: 'app-workout-days',
  imports: [DayListComponent, IonIcon, ListFrameComponent, PlainDirective],
  templateUrl: './workout-days.component.html',
  styleUrl: './workout-days.component.css',
})
export class WorkoutDaysComponent {
  readonly days = input.required<WorkoutDays>();
  /** What an empty tab says. */
  readonly text = input('');
  /** What the add button is called; clients have none. */
  readonly action = input('');
  /** What can be done with a rest day; clients only take it. */
  readonly openRestDay = input<((restDay: RestDayItem) => unknown) | null>(null);
  readonly add = output<void>();
  readonly openPlan = output<PlanDayItem>();

  protected readonly isTrue = isTrue;
  protected readonly dayOf = ({ day }: AssignedWorkoutDayItem): string => day;
}
