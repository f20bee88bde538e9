import { inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { subjectClientId } from '@core/people/subject-client-id';
import { parse, trainingDay } from '@core/records/days';
import { Drafts } from '@core/session/drafts';
import { defaultRecordDay } from '../assigned-plan';
import { PlanPreviews } from '../preview/plan-previews.service';
import { recordedToast } from '../recording/moved-record';
import { lostValues } from '../recording/unsaved-workout';
import { TrainingService } from '../training.service';
import { isQzPlan } from '../workout.model';
import { WorkoutService } from '../workout.service';
import {
  type AssignedWorkoutDayItem,
  type ClientPlan,
  type DayTab,
  type PlanDayItem,
  type RestDay,
  dayItems,
  itemsOf,
} from './day-items';

/**
 * The workouts and rest days of the client `clientId`, or of the signed-in client. Create it in a field of a
 * page and show it with `app-workout-days`.
 */
export class WorkoutDays {
  readonly #drafts = new Drafts('workout');
  readonly #olderDrafts = new Drafts('older workout');
  readonly #previews = inject(PlanPreviews);
  readonly #showRecorded = recordedToast();
  readonly #subjectId = subjectClientId();
  readonly #training = inject(TrainingService);
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);

  readonly tabs = [
    { key: 'active', title: 'Upcoming' },
    { key: 'archived', title: 'Past' },
    { key: 'unscheduled', title: 'Unscheduled' },
  ] as const;
  readonly tab = signal<DayTab>('active');
  /** Whether the Unscheduled tab shows active or archived plans. */
  readonly isActive = signal(true);

  readonly list = new PagedList<AssignedWorkoutDayItem>({
    load: () => this.#load(),
    dependsOn: () => this.clientId?.(),
    idOf: ({ key }) => key,
    isQuiet: true,
    // Clients have no filter: archived plans are shown with a badge.
    arrange: (items) => itemsOf(items, this.tab(), this.clientId && this.isActive()),
  });

  constructor(private readonly clientId?: () => string) {}

  show(tab: DayTab, isActive = this.isActive()): void {
    this.tab.set(tab);
    this.isActive.set(isActive);
    // The Past tab starts at its end.
    if (tab !== 'archived') this.list.showTop();
  }

  /** Call this after any change to the client's workouts. */
  changed(): Promise<void> {
    this.#training.markChanged();
    return this.list.reload();
  }

  /** Opens the preview of a plan with these actions. */
  async open(
    workout: PlanDayItem,
    actions: Omit<Parameters<PlanPreviews['open']>[0], 'workout'> = {},
  ): Promise<void> {
    const date = workout.day ? parse(workout.day).getTime() : undefined;
    if ((await this.#previews.open({ ...actions, workout, date }))?.isUpdate) await this.changed();
  }

  /** Marks a workout as done with its planned values. */
  async complete(workout: PlanDayItem): Promise<void> {
    const { assign_id, day, name } = workout;
    const drafts = isQzPlan(workout) ? this.#drafts : this.#olderDrafts;
    const completed = await this.#writes.runWrite({
      ask: drafts.find(assign_id) ? lostValues(name) : undefined,
      send: () =>
        this.#workouts.instantWorkoutComplete({
          workout_assign_id: assign_id,
          assign_date: defaultRecordDay(day),
        }),
      rule: () => true,
    });
    if (!completed) return;
    drafts.drop(assign_id);
    this.#showRecorded('Workout completed', completed);
    await this.changed();
  }

  async #load(): Promise<readonly AssignedWorkoutDayItem[]> {
    const id = this.clientId?.();
    const [plans, restDays] = await Promise.all([
      lastValueFrom(this.#workouts.getAssignedPlans(id)),
      lastValueFrom(this.#workouts.getWorkoutTrainingRestDay(id ?? this.#subjectId())),
    ]);
    return dayItems(rowsOf<ClientPlan>(plans), rowsOf<RestDay>(restDays), trainingDay());
  }
}
