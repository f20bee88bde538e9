/*
 * Connects the request codes for assigned workouts with their handlers and the permissions they
 * need. Handlers that act on a client's workouts first look them up with a check of access, by the
 * id of one day or by client, plan and day, and only then change them. Codes with several modes or
 * types have empty `needs` of their own, because each branch states what it requires. Besides
 * requests, `continueAll` is registered as the daily job.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { requestedClient, clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { requiredClientId, byMode, recordFor } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { parseStart } from '../core/terms.ts';
import { flag, idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { keptNote, STILL_ASSIGNED } from '../series/series-days.ts';
import { continueAll, unassign } from './assigned-days.ts';
import { assigned, assignedDates, clientsByPlan, scheduledDay } from './assigned-record.ts';
import type { Assigned } from './assigned-record.ts';
import { addPlans, assignFromForm, replaceClients } from './assigning.ts';
import { assignToEvents, removeFromEvent } from './event-plans.ts';
import { mailMany, mailOne, newPlanText, planText } from './plan-mail.ts';
import { planFields } from './plan-rows.ts';
import { shownPlan, workoutRecords } from './workout-record.ts';

const needs = TrainerConstants.CLIENTS_PERMISSION;

/** Converts a client's workouts to list rows. Create this once per list. */
function assignedRows(context: Context): (plan: Stored<Assigned>) => object {
  const toFields = planFields(context);
  return (plan) => {
    const { id, workout_id, assigned_date, is_active, series, program_assign_id, record_id } = plan;
    // The day comes from the record, so a workout for Monday that was done on Wednesday shows
    // Wednesday. It is null if there is no record.
    const day = workoutRecords(context).find(record_id)?.date ?? null;
    // The plan's fields are spread first, so that the assignment's own values win where names
    // coincide.
    return {
      ...toFields(shownPlan(context, plan)),
      id: workout_id,
      assign_id: id,
      assigned_date,
      is_active: is_active === 1,
      is_recurring: series ? 1 : 0,
      is_completed_workout: record_id ? 1 : 0,
      is_missed_workout: isMissed(plan) ? 1 : 0,
      completed_record_date: day,
      date_history: day,
      program_client_assign_id: program_assign_id,
    };
  };
}

/** Recorded, but every exercise was missed. */
const isMissed = ({ record_id, marks = [] }: Assigned): boolean =>
  record_id !== null && marks.length > 0 && marks.every(({ status }) => status === 'missed');

/**
 * The workouts that a request names, either by `workout_assign_id` or by client, plan and day. Unrecorded
 * ones come first.
 */
function requestedWorkouts(
  request: Fields,
  context: Context,
  isMatch: (plan: Stored<Assigned>) => boolean,
): Stored<Assigned>[] {
  // An id names exactly one workout, so `isMatch` isn't applied to it: a dated workout can be
  // removed this way even where the caller looks for undated ones.
  const assignId = idOf(request['workout_assign_id']);
  if (assignId) return [recordFor(context, assigned, assignId)];
  const client = clientFor(context, requiredClientId(request['client_id'])).id;
  const planId = text(request['workout_id']);
  // False sorts before true, so of two matches the one without a record comes first.
  // `removeWorkout` relies on this, as it takes only the first.
  const workouts = assigned(context)
    .where(({ client_id, workout_id }) => client_id === client && workout_id === planId)
    .filter(isMatch)
    .sort((a, b) => Number(Boolean(a.record_id)) - Number(Boolean(b.record_id)));
  // Callers therefore get at least one workout, and repeating a removal ends in an error.
  if (!workouts.length) throw refuse('This client no longer has this workout.');
  return workouts;
}

const isUndated = ({ assigned_date }: Assigned) => assigned_date === null;

/**
 * Returns the handler for archiving (0) or restoring (1).
 */
const setActive = (is_active: 0 | 1) => (request: Fields, context: Context) => {
  // Archiving is limited to undated workouts, while restoring takes whatever is archived.
  const isMatch = (plan: Assigned) => (is_active ? !plan.is_active : isUndated(plan));
  for (const { id } of requestedWorkouts(request, context, isMatch))
    assigned(context).change(id, { is_active });
};

/**
 * Moves a single workout, and leaves the rest of its series where it is.
 */
export function shiftWorkout(request: Fields, context: Context): void {
  const plan = recordFor(context, assigned, request['recurring_item_id']);
  const { id, client_id, workout_id } = plan;
  const assigned_date = parseStart(request['shift_date'], context);
  // The set includes the workout's own day, so dropping it where it already is must be excluded
  // from the conflict.
  if (
    assigned_date !== plan.assigned_date &&
    assignedDates(context, client_id, workout_id).has(assigned_date)
  )
    throw refuse('This client already has this workout on that day.');
  // `series_date` keeps the day that the series planned. Moved from the 17th to the 19th and then
  // to the 20th, it still says the 17th, because `scheduledDay` prefers an existing `series_date`.
  assigned(context).change(id, { assigned_date, series_date: scheduledDay(plan) });
}

/**
 * Removes one workout, or also ends its series if requested, and names the days that stay
 * assigned.
 */
export function removeWorkout(request: Fields, context: Context): object {
  const day = idOf(request['assigned_date']);
  const [plan] = requestedWorkouts(request, context, ({ assigned_date }) => assigned_date === day);
  const isSeries = flag(request['is_recurring_deletion']) === 1;
  const left = plan ? unassign(context, plan, isSeries) : [];
  return { success: true, ...keptNote(STILL_ASSIGNED, left) };
}

export const assignedCodes: Area = {
  codes: {
    client_workouts: {
      who: 'both',
      hiddenBy: 'hide_workout',
      needs,
      // `assignedRows` is called once here, and the function it returns converts every row.
      get: (request, context) => {
        const { id } = requestedClient(context, request);
        return assigned(context)
          .where(({ client_id }) => client_id === id)
          .map(assignedRows(context));
      },
    },
    workout_recurring: { needs, set: assignFromForm },
    workout_clients_assigned: {
      needs,
      // Lists clients with upcoming workouts of the plan, each of them once, sorted by name. Those
      // with only past ones are left out.
      get: (request, context) =>
        clientsByPlan(context)(text(request['workout_id'])).map((client) => ({
          client_id: client.id,
          client_name: fullName(client),
        })),
    },
    workout_clients_assigned_email: { needs, get: (_, context) => newPlanText(context) },
    client_workout_email: {
      needs,
      get: (request, context) => ({ email_body: planText(request, context) }),
    },
    assign_workout: {
      needs: [],
      set: byMode(
        {
          // For events, the calendar's permissions apply.
          event: { needs: [], run: assignToEvents },
          workout: { needs, run: replaceClients },
          client: { needs, run: addPlans },
        },
        'type',
      ),
    },
    manage_workout: {
      needs: [],
      set: byMode({
        unassign: {
          needs: [],
          run: byMode(
            {
              event: { needs: [], run: removeFromEvent },
              client: {
                needs,
                run: (request, context) => {
                  // Without the third argument, `unassign` isn't asked to end a series.
                  for (const plan of requestedWorkouts(request, context, isUndated)) unassign(context, plan);
                },
              },
            },
            'type',
          ),
        },
        email: { needs, run: mailOne },
        emailing_mass: { needs, run: mailMany },
        to_history: { needs, run: setActive(0) },
        restore_from_history: { needs, run: setActive(1) },
      }),
    },
  },
  daily: continueAll,
};
