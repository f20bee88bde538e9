/*
 * Answers the requests for nutrition plans, from the list and the editor to the PDF. Changing,
 * deleting or duplicating a plan of the business first goes through `libraryPlan`, which refuses a
 * client's copy, while a save for a client is left to `saveCopy`. The details and the PDF both
 * find their plan with `requestedPlan`.
 */
import { NutritionConstants } from '../../src/app/nutrition/nutrition.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { byName, requiredName } from '../core/list.ts';
import { flag, idOf, omit } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { clientsWith, updateAllClients, saveCopy } from './assigned-changes.ts';
import { requestedPlan } from './assigned-plans.ts';
import { libraryPlan, mealRows, nutritionPlans, planIn, planRow } from './plan-record.ts';
import { planPdf } from './plan-pdf.ts';

/** Every trainer can edit plans. */
const needs: readonly string[] = [];

const MEALS = ['Breakfast', 'Morning snack', 'Lunch', 'Afternoon snack', 'Dinner'] as const;

/**
 * `cid` is checked first, so it decides even if an `id` is sent too. Without either, a plan is
 * added and its new id returned; a change returns nothing.
 */
function save(request: Fields, context: Context): object | undefined {
  if (idOf(request['cid'])) return saveCopy(request, context);
  const id = idOf(request['id']);
  if (!id) {
    const plan = nutritionPlans(context).add({ ...planIn(request, context), client_id: null });
    return { success: true, nutrition_id: plan.id };
  }
  // Needed before the change for three reasons: it refuses a client's copy, gives `planIn` the
  // meals to keep if the request has no list of them, and is the old version that
  // `updateAllClients` gets beside the new one.
  const before = libraryPlan(context, id);
  const plan = nutritionPlans(context).change(id, planIn(request, context, before));
  if (flag(request['change_assigned'])) updateAllClients(context, plan, before);
  return undefined;
}

export const nutritionPlanCodes: Area = {
  codes: {
    nutrition_plans: {
      needs,
      get: (_, context) =>
        nutritionPlans(context)
          .where(({ client_id }) => client_id === null)
          .sort(byName)
          .map((plan) => planRow(context, plan)),
    },
    nutrition_plan: {
      needs,
      set: save,
      // `libraryPlan` throws for a client's copy before anything is removed.
      delete: ({ delete_id: id }, context) => nutritionPlans(context).remove(libraryPlan(context, id).id),
    },
    nutrition_plan_duplicate: {
      needs,
      set: (request, context) => {
        const plan = libraryPlan(context, request['id']);
        // Without the old id this is added as a new record. `client_id` is copied along, and is
        // null after the check in `libraryPlan`, so the duplicate belongs to the business too.
        nutritionPlans(context).add({ ...omit(plan, 'id'), name: requiredName(request['name']) });
      },
    },
    nutrition_plan_details: {
      who: 'both',
      hiddenBy: 'hide_nutrition',
      needs,
      // If `requestedPlan` finds no `day`, the reply has no `assigned_date`. The assigned clients
      // are only listed for a plan of the business, not for a copy.
      get: (request, context) => {
        const { plan, day } = requestedPlan(context, request['nutrition_id'], request['nutrition_assign_id']);
        return {
          // Send the plan's name and targets again, as the user's list may be outdated.
          ...planRow(context, plan),
          foods: mealRows(context, plan),
          ...(day && { assigned_date: day.assigned_date }),
          ...(plan.client_id === null && { clients_assigned: clientsWith(context, plan.id) }),
        };
      },
    },
    default_food_items: { who: 'both', needs, get: () => MEALS },
  },
  downloads: {
    [NutritionConstants.EXPORT_PATH]: {
      who: 'both',
      hiddenBy: 'hide_nutrition',
      needs,
      file: (request, context) =>
        planPdf(context, requestedPlan(context, request['id'], request['nutrition_assign_id']).plan),
    },
  },
};
