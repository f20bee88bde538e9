import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { requestedClient } from '../core/access.ts';
import type { Area, Handler } from '../core/area.ts';
import { flag, idOf, pageOf } from '../core/values.ts';
import { removeWorkout, shiftWorkout } from '../workouts/assigned.ts';
import { assignPlan, continueNutrition, plansOf, removeNutrition, shiftNutrition } from './assigned-plans.ts';

const needs = TrainerConstants.CLIENTS_PERMISSION;

const plansAsked: Handler = (request, context) =>
  pageOf(plansOf(context, requestedClient(context, request).id), request);

export const nutritionOfClients: Area = {
  codes: {
    nutrition_recurring: { needs, set: assignPlan },
    client_nutrition_plans: { needs, get: plansAsked },
    get_client_nutrition_plans: { who: 'client', hiddenBy: 'hide_nutrition', get: plansAsked },
    // These two are for the workouts of a client's day as well.
    shift_training_item: {
      needs,
      set: (request, context) =>
        flag(request['is_nutrition_item'])
          ? shiftNutrition(request, context)
          : shiftWorkout(request, context),
    },
    delete_training_item: {
      needs,
      set: (request, context) =>
        idOf(request['nutrition_id']) ? removeNutrition(request, context) : removeWorkout(request, context),
    },
  },
  daily: continueNutrition,
};
