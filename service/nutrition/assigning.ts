import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientAsked } from '../core/access.ts';
import type { Area, Handler } from '../core/area.ts';
import { pageOf } from '../core/values.ts';
import { assignPlan, continueNutrition, plansOf } from './assigned-plans.ts';

const needs = TrainerConstants.CLIENTS_PERMISSION;

const plansAsked: Handler = (request, context) =>
  pageOf(plansOf(context, clientAsked(context, request).id), request);

export const nutritionOfClients: Area = {
  codes: {
    nutrition_recurring: { needs, set: assignPlan },
    client_nutrition_plans: { needs, get: plansAsked },
    get_client_nutrition_plans: {
      who: 'client',
      hiddenBy: 'hide_nutrition',
      get: plansAsked,
    },
  },
  daily: continueNutrition,
};
