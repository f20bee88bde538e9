/*
 * Answers the requests that list, save, duplicate and delete the library's workout plans, which
 * come in two kinds: the newer keeps its exercises in `items`, the older in `exercises`. A save
 * reads the request into a whole plan and passes through `save`, which adds or changes the record
 * and, if asked, carries the change on to clients' copies and to events. A request that names an
 * assigned workout takes another path and makes an adapted copy for that client. That path checks
 * a trainer right itself, because the codes here list none.
 */
import { ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { requestedCategory } from '../catalogue/sold.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { byName, recordFor, requiredName } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag, idOf, idsOf, longText, omit, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { keptNote, NOT_CHANGED } from '../series/series-days.ts';
import { adaptedDays, changeCopy, syncCopies, withEarlierIds } from './adapted-plans.ts';
import { assigned, availableWorkouts, clientsByPlan } from './assigned-record.ts';
import { avatarOf } from './avatar.ts';
import { eventsWith, syncEvents } from './event-plans.ts';
import { exercisesIn, itemsIn } from './plan-items.ts';
import { EMPTY_PLAN, planCopies, plans, withDefaults } from './plan-record.ts';
import type { Plan } from './plan-record.ts';
import { planRows } from './plan-rows.ts';

/** All trainers can edit plans. */
const needs: readonly string[] = [];

/** The requested category. A deleted category is rejected, unless the plan already had it. */
function categoryIn(request: Fields, context: Context, before: Plan | undefined): string {
  const found = requestedCategory(request, context, ServiceConstants.WORKOUT);
  const requested = idOf(request['service_category_id']);
  // Comparing with the plan's stored category lets a trainer go on editing a plan whose category
  // was deleted, while the same id is refused for a new plan or one from another category.
  if (requested && !found && requested !== before?.service_category_id)
    throw refuse('This category no longer exists. Please choose another one.');
  return found;
}

/** Reads a newer plan from a request. If the exercises are missing, they stay as they were. */
export function newerPlan(request: Fields, context: Context, before?: Plan): Plan {
  // Starting from EMPTY_PLAN resets the fields that belong to the older kind, because `save`
  // writes this whole result over the stored plan.
  return {
    ...EMPTY_PLAN,
    name: requiredName(request['qz_workout_name']),
    is_qz_workout: 1,
    service_category_id: categoryIn(request, context, before),
    qz_start_notes: longText(request['qz_start_notes']),
    qz_end_notes: longText(request['qz_end_notes']),
    items:
      before && !request['exercises'] ? before.items : itemsIn(request['exercises'], context, before?.items),
  };
}

/**
 * Reads the older kind, which takes its name from `name` and fills `exercises` rather than
 * `items`. A request that only renames a stored plan can leave the exercises out, since they are
 * then taken from `before`.
 */
export function olderPlan(request: Fields, context: Context, before?: Plan): Plan {
  return {
    ...EMPTY_PLAN,
    name: requiredName(request['name']),
    is_qz_workout: 0,
    service_category_id: categoryIn(request, context, before),
    exercises:
      before && !request['exercises']
        ? before.exercises
        : exercisesIn(request['exercises'], context, before?.exercises),
  };
}

/** Saves a plan, and returns the id of a new one. Existing copies are updated only if the request says so. */
function save(
  request: Fields,
  context: Context,
  id: string | null,
  read: (before: Stored<Plan> | undefined) => Plan,
): object | undefined {
  // Without an id there is no stored plan, so `read` gets undefined and has no earlier exercises
  // to fall back on.
  if (!id) {
    const added = plans(context).add(read(undefined));
    return { success: true, workout_id: added.id };
  }
  const before = withDefaults(plans(context).get(id));
  const plan = read(before);
  // `read` decides the kind by the request code, so an older plan sent to the newer code ends
  // here, before anything is written.
  if (plan.is_qz_workout !== before.is_qz_workout) throw refuse('This is a different kind of plan.');
  plans(context).change(id, { ...plan, copy_id: null });
  if (flag(request['edit_workout_template_sync_assigns'])) {
    // Both calls get the plan's id and not its new content, so the library record has to be
    // changed first.
    syncCopies(context, id, idsOf(request['sync_adapted_client_ids']));
    syncEvents(context, id);
  }
  return undefined;
}

/**
 * Changes the plan of one assigned workout, or of its series if `is_recurring` is set. A recorded
 * workout can't be changed alone, but it can be the starting point for changing its series.
 */
function saveForClient(request: Fields, context: Context): object {
  context.requireRight(TrainerConstants.CLIENTS_PERMISSION);
  const plan = recordFor(context, assigned, request['assigned_id']);
  const isSeries = flag(request['is_recurring']) === 1;
  if (plan.record_id && !isSeries)
    throw refuse("This workout has been completed, so its plan can't be changed any more.");
  const before = planCopies(context).get(plan.copy_id);
  const changed = newerPlan(fieldsOf(request['qzworkout']), context, before);
  const items = withEarlierIds(context, plan, changed.items);
  // The changed plan is added as a new copy, so the record of the earlier copy isn't overwritten
  // here. `changeCopy` then gets the new copy's id.
  const copy = planCopies(context).add({ ...changed, items, is_adapted: 1 });
  const others = changeCopy(context, plan, copy.id, isSeries);
  // Only a series gets this far with a recorded workout, and that day is then named in the note
  // ahead of the others.
  return keptNote(NOT_CHANGED, plan.record_id ? [plan.assigned_date, ...others] : others);
}

function saveNewer(request: Fields, context: Context): object | undefined {
  if (idOf(request['assigned_id'])) {
    const kept = saveForClient(request, context);
    return { success: true, ...kept };
  }
  const stored = fieldsOf(request['qzworkout']);
  const id = idOf(stored['workout_id']);
  // An existing plan arrives nested in `qzworkout`, a new one at the top level. `save` still gets
  // the outer request, because the flag for updating copies is read from there.
  return save(request, context, id, (before) => newerPlan(id ? stored : request, context, before));
}

function listed(context: Context, isIncluded: (plan: Stored<Plan>) => boolean): readonly object[] {
  return plans(context).all().map(withDefaults).filter(isIncluded).sort(byName).map(planRows(context));
}

export const planCodes: Area = {
  codes: {
    workouts: { needs, get: (_, context) => listed(context, () => true) },
    services_workouts: {
      needs,
      get: (request, context) => {
        const category = idOf(request['service_category_id']) ?? '';
        return listed(context, ({ service_category_id }) => service_category_id === category);
      },
    },
    workout: {
      needs,
      set: (request, context) =>
        save(request, context, idOf(request['id']), (before) => olderPlan(request, context, before)),
      delete: (request, context) => plans(context).remove(request['delete_id']),
    },
    qz_workout: { needs, set: saveNewer },
    workout_duplicate: {
      needs,
      // Leaving out the id makes this a record of its own; everything else is carried over, except
      // the name, which the request must give.
      set: (request, context) => {
        const plan = withDefaults(plans(context).get(request['id']));
        plans(context).add({ ...omit(plan, 'id'), name: requiredName(request['name']) });
      },
    },
    workout_assign_list: {
      needs,
      get: (request, context) => {
        const id = text(request['workout_id']);
        const clients = clientsByPlan(context, availableWorkouts(context))(id);
        return {
          clients_assigned: Object.fromEntries(
            clients.map((client) => [
              client.id,
              { client_name: fullName(client), client_avatar: avatarOf(client) },
            ]),
          ),
          events_assigned: eventsWith(context, id),
          adapted_days: adaptedDays(context, id).map(({ client_id, assigned_date }) => ({
            client_id,
            client_name: fullName(context.clients.get(client_id)),
            assigned_date,
          })),
        };
      },
    },
  },
};
