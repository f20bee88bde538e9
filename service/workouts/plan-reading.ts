/*
 * Decides which version of a plan a request means, and serves it as exercise rows or as a PDF. The
 * list and the downloads all go through `requestedPlan`, which the plan emails use as well, so a
 * change to its order of choices affects them all.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area, Download } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { recordFor } from '../core/list.ts';
import { flag, idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { assigned, clientAccessTest } from './assigned-record.ts';
import { planOfEvent } from './event-plans.ts';
import { planPdf } from './plan-pdf.ts';
import { planCopies, plans, withDefaults } from './plan-record.ts';
import type { Plan } from './plan-record.ts';
import { exercisesOf } from './plan-rows.ts';
import { shownPlan, versionToRepeat } from './workout-record.ts';

/**
 * The library's version of a plan, or the copy of a client or event if the request names one. To do a recorded workout
 * again, the client gets its latest version.
 */
export function requestedPlan(request: Fields, context: Context): Plan {
  // The most specific id wins: an assignment, then an event, then the library's plan, and finally
  // a copy that was assigned.
  const { workout_id, workout_assign_id, event_id, is_another_workout } = request;
  if (idOf(workout_assign_id)) {
    // An assignment belongs to a client, so anyone on the business's side needs the right to see
    // clients.
    if (!context.isClient) context.requireRight(TrainerConstants.CLIENTS_PERMISSION);
    const plan = recordFor(context, assigned, workout_assign_id);
    return flag(is_another_workout)
      ? planCopies(context).get(versionToRepeat(context, plan).copy_id)
      : shownPlan(context, plan);
  }
  const id = text(workout_id);
  const eventPlan = idOf(event_id) ? planOfEvent(context, event_id, id) : undefined;
  if (eventPlan) return eventPlan;
  // Clients skip this lookup and continue with the copies below, as does the business if the plan
  // was deleted.
  const plan = context.isClient ? undefined : plans(context).find(id);
  if (plan) return withDefaults(plan);
  // Clients can't read the library, but keep plans that were deleted from it.
  const sees = clientAccessTest(context);
  // Restricted to clients whom the visitor may see. If several assignments remain, the last in the
  // collection's order supplies the copy.
  const assignments = assigned(context).where((other) => other.workout_id === id && sees(other.client_id));
  return planCopies(context).get(assignments.at(-1)?.copy_id);
}

const pdfOf = (request: Fields, context: Context) => planPdf(context, requestedPlan(request, context));
/**
 * Shared by the list and the downloads, so that `hide_workout` covers both.
 */
const rights = { who: 'both', hiddenBy: 'hide_workout', needs: [] } as const;
const download = (file: Download['file']): Download => ({ ...rights, file });

/**
 * The client export sends the plan's id as `wid`, which is renamed because `requestedPlan` reads
 * `workout_id`.
 */
export const planReading: Area = {
  codes: {
    workout_exercises: {
      ...rights,
      get: (request, context) => exercisesOf(context, requestedPlan(request, context)),
    },
  },
  downloads: {
    '/pts/clientworkout/export/': download((request, context) =>
      pdfOf({ ...request, workout_id: request['wid'] }, context),
    ),
    '/pts/qzworkouts/export-qz-workout/': download(pdfOf),
    '/pts/qzworkouts/download-pdf/': download(pdfOf),
  },
};
