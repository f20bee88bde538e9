/*
 * Maps request codes to the functions that assign, list, move and delete clients' nutrition plans,
 * and hands plan series to a daily run. Two codes share one listing handler, and two others choose
 * between nutrition and workouts by what the request holds.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { requestedClient } from '../core/access.ts';
import type { Area, Handler } from '../core/area.ts';
import { flag, idOf, pageOf } from '../core/values.ts';
import { removeWorkout, shiftWorkout } from '../workouts/assigned.ts';
import { assignPlan, continueNutrition, plansOf, removeNutrition, shiftNutrition } from './assigned-plans.ts';

const needs = TrainerConstants.CLIENTS_PERMISSION;

const getPlans: Handler = (request, context) =>
  pageOf(plansOf(context, requestedClient(context, request).id), request);

export const nutritionOfClients: Area = {
  codes: {
    nutrition_recurring: { needs, set: assignPlan },
    client_nutrition_plans: { needs, get: getPlans },
    get_client_nutrition_plans: { who: 'client', hiddenBy: 'hide_nutrition', get: getPlans },
    // The next two also handle workouts.
    shift_training_item: {
      needs,
      set: (request, context) =>
        flag(request['is_nutrition_item'])
          ? shiftNutrition(request, context)
          : shiftWorkout(request, context),
    },
    delete_training_item: {
      needs,
      // The plan's id in the request makes the choice here; is_nutrition_item, which the code
      // above reads, isn't looked at.
      set: (request, context) =>
        idOf(request['nutrition_id']) ? removeNutrition(request, context) : removeWorkout(request, context),
    },
  },
  daily: continueNutrition,
};
