import { ClientConstants } from '../../src/app/core/constants/client.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { NutritionConstants } from '../../src/app/nutrition/nutrition.constants.ts';
import { clientAsked } from '../core/access.ts';
import type { Area, Handler } from '../core/area.ts';
import { pageOf } from '../core/values.ts';
import { assignPlan, continueNutrition, plansOf } from './assigned-plans.ts';

const needs = TrainerConstants.CLIENTS_PERMISSION;

const plansAsked: Handler = (request, context) =>
  pageOf(plansOf(context, clientAsked(context, request).id), request);

export const nutritionOfClients: Area = {
  codes: {
    [NutritionConstants.NUTRITION_RECURRING]: { needs, set: assignPlan },
    [ClientConstants.GET_CLIENT_NUTRITION_PLANS_REQUEST]: { needs, get: plansAsked },
    [NutritionConstants.MY_NUTRITION_PLANS_REQUEST]: {
      who: 'client',
      hiddenBy: 'hide_nutrition',
      get: plansAsked,
    },
  },
  daily: continueNutrition,
};
