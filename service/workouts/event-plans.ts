import { EventConstants } from '../../src/app/core/constants/event.constants.ts';
import { WorkoutConstants } from '../../src/app/core/constants/workout.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { byMode } from '../core/list.ts';
import type { Fields } from '../core/values.ts';
import { idsOf, text } from '../core/values.ts';
import { eventFor, mayEdit } from '../events/event-rights.ts';
import { eventPlans, plans } from './plan-record.ts';
import { planRows } from './plan-rows.ts';

const storedFor = (context: Context, eventId: string) =>
  eventPlans(context).where(({ event_id }) => event_id === eventId)[0];

function setPlans(context: Context, eventId: unknown, change: (ids: readonly string[]) => readonly string[]) {
  const event_id = eventFor(context, eventId, mayEdit).id;
  const stored = storedFor(context, event_id);
  const plan_ids = change(stored?.plan_ids ?? []).map((id) => plans(context).get(id).id);
  if (stored) eventPlans(context).change(stored.id, { plan_ids });
  else eventPlans(context).add({ event_id, plan_ids });
}

function assign(request: Fields, context: Context): void {
  const ids = [...new Set(idsOf(request['workout_ids']))];
  for (const eventId of idsOf(request['event_ids'])) setPlans(context, eventId, () => ids);
}

function unassign(request: Fields, context: Context): void {
  const id = text(request['workout_id']);
  setPlans(context, request['event_id'], (ids) => ids.filter((other) => other !== id));
}

/** The calendar's rights decide: whose event it is, and who may change it. */
const forEvents = (run: typeof assign) => byMode({ event: { needs: [], run } }, 'type');

export const workoutsOfEvents: Area = {
  codes: {
    [EventConstants.GET_WORKOUT_REQUEST]: {
      needs: [],
      get: (request, context) => {
        const ids = storedFor(context, eventFor(context, request['event_id']).id)?.plan_ids ?? [];
        return ids.flatMap((id) => plans(context).find(id) ?? []).map(planRows(context));
      },
    },
    [WorkoutConstants.ASSIGN_WORKOUT_REQUEST]: { needs: [], set: forEvents(assign) },
    [WorkoutConstants.MANAGE_WORKOUT_REQUEST]: {
      needs: [],
      set: byMode({ unassign: { needs: [], run: forEvents(unassign) } }),
    },
  },
};
