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

/** A client's workouts and rest days by date. */
@Component({
  selector: 'app-workout-days',
  imports: [DayListComponent, IonIcon, ListFrameComponent, PlainDirective],
  templateUrl: './workout-days.component.html',
  styleUrl: './workout-days.component.css',
})
export class WorkoutDaysComponent {
  readonly days = input.required<WorkoutDays>();
  /** Shown if the tab is empty. */
  readonly text = input('');
  /** The label of the Add button. Clients have no such button. */
  readonly action = input('');
  /** Opens the actions for a rest day. Null for clients, who can't change them. */
  readonly openRestDay = input<((restDay: RestDayItem) => unknown) | null>(null);
  readonly add = output<void>();
  readonly openPlan = output<PlanDayItem>();

  protected readonly isTrue = isTrue;
  protected readonly dayOf = ({ day }: AssignedWorkoutDayItem): string => day;
}
