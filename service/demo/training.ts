/*
 * Fills the calendars of the given clients with repeating workouts, rest days and programs, then
 * records the past ones as done. Plans are found by name, so they must be stored first. Progress
 * is added after the repeating workouts and programs, as it covers what is assigned by then. The
 * workouts for the first clients follow it and stay unrecorded.
 */
import { addDays, weekdayOf } from '../../src/app/core/records/plain-days.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { assigned } from '../workouts/assigned-record.ts';
import { assignPlan } from '../workouts/assigned-days.ts';
import { repeatingSchedule } from '../workouts/assigned-schedule.ts';
import { plans } from '../workouts/plan-record.ts';
import { addRestDay } from '../workouts/rest-days.ts';
import { addPrograms } from './programs.ts';
import { addProgress } from './progress.ts';

/**
 * `recordWorkout` in progress.ts counts from the same 11: a workout from 77 days ago is week 0,
 * yesterday's is week 11. Change both together.
 */
const WEEKS_BACK = 11;
const WEEKS_AHEAD = 6;

/** The plans that each client uses in turn, one per training day, starting today. */
const ROTATIONS = [
  ['Full body A', 'Full body B'],
  ['Upper body strength', 'Lower body strength'],
  ['Classic three-day split: push', 'Classic three-day split: pull'],
  ['Kettlebell circuit', 'Strong back for desk workers'],
  ['After the first month', 'Rowing intervals'],
] as const;

/** Assigns workouts to clients for the last weeks, for today and for the next weeks. */
export function addTraining(context: Context, clients: readonly Stored<Client>[]): void {
  const today = dayOf(context.now);
  const idOf = (name: string) => plans(context).where((plan) => plan.name === name)[0]?.id ?? '';
  clients.forEach(({ id }, index) => {
    const training = ROTATIONS[index % ROTATIONS.length] ?? [];
    training.forEach((name, number) => {
      // The first plan starts 77 days ago, on today's weekday, and the second 74 days ago, so it
      // falls three days later in each week.
      const start = addDays(today, number * 3 - WEEKS_BACK * 7);
      const weekly = {
        repeat_type: 'weekly',
        frequency: 1,
        repeat_on: String(weekdayOf(start)),
        repeat_end: addDays(today, WEEKS_AHEAD * 7),
      };
      assignPlan(context, [id], idOf(name), repeatingSchedule(weekly, start, context));
    });
    for (const days of [-6, 1, 8]) addRestDay(context, id, addDays(today, days));
  });

  addPrograms(context, clients);
  addProgress(context);

  const [first = '', ...others] = clients.map(({ id }) => id);
  // A null day assigns the workout without a date.
  assignPlan(context, [first, ...others.slice(0, 4)], idOf('Hip and shoulder mobility'), { days: [null] });
  assignPlan(context, [first], idOf('Hotel room, 20 minutes'), { days: [null] });
  assignPlan(context, [first], idOf('Bootcamp in the park'), { days: [addDays(today, 2)] });
  assignPlan(context, [first], idOf('First session'), { days: [null] });
  // Relies on the assignment just above being the last in the store, so nothing may be assigned in
  // between.
  const firstSession = assigned(context).all().at(-1);
  // The first session is over.
  if (firstSession) assigned(context).change(firstSession.id, { is_active: 0 });
}
