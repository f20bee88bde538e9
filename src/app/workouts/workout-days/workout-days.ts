import { inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { subjectClientId } from '@core/people/subject-client-id';
import { now } from '@core/records/clock';
import { parse, toDay } from '@core/records/days';
import { PlanPreviews } from '../preview/plan-previews.service';
import { TrainingService } from '../training.service';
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
 * What a client has to do and had to, day by day: the client whom `clientId` names, or the one who is signed in. Make it in a
 * field of a page; `app-workout-days` draws it.
 */
export class WorkoutDays {
  readonly #previews = inject(PlanPreviews);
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
  /** Whether the plans without a day are those to be done, or the archived ones. */
  readonly isActive = signal(true);

  readonly list = new PagedList<AssignedWorkoutDayItem>({
    load: () => this.#load(),
    about: () => this.clientId?.(),
    idOf: ({ key }) => key,
    isQuiet: true,
    // Clients have no filter: they see what was put away marked as such.
    arrange: (items) => itemsOf(items, this.tab(), this.clientId && this.isActive()),
  });

  constructor(private readonly clientId?: () => string) {}

  show(tab: DayTab, isActive = this.isActive()): void {
    this.tab.set(tab);
    this.isActive.set(isActive);
    this.list.showTop();
  }

  /** After any change of what a client has to do, or has done. */
  changed(): Promise<void> {
    this.#training.markChanged();
    return this.list.reload();
  }

  /** Shows a plan, with what the page can do with it. */
  async open(
    workout: PlanDayItem,
    acts: Omit<Parameters<PlanPreviews['open']>[0], 'workout'> = {},
  ): Promise<void> {
    const date = workout.day ? parse(workout.day).getTime() : undefined;
    if ((await this.#previews.open({ ...acts, workout, date }))?.isUpdate) await this.changed();
  }

  /** All was done as it was planned, if not before its day. */
  async complete({ assign_id, day }: PlanDayItem): Promise<void> {
    const today = toDay(now());
    const completed = await this.#writes.runWrite({
      send: () =>
        this.#workouts.instantWorkoutComplete({
          workout_assign_id: assign_id,
          assign_date: day && day < today ? day : today,
        }),
      rule: () => true,
      ok: 'Workout completed',
    });
    if (completed) await this.changed();
  }

  async #load(): Promise<readonly AssignedWorkoutDayItem[]> {
    const id = this.clientId?.();
    const [plans, restDays] = await Promise.all([
      lastValueFrom(this.#workouts.getAssignedPlans(id)),
      lastValueFrom(this.#workouts.getWorkoutTrainingRestDay(id ?? this.#subjectId())),
    ]);
    return dayItems(rowsOf<ClientPlan>(plans), rowsOf<RestDay>(restDays), toDay(now()));
  }
}
