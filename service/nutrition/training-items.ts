/*
 * Passes requests to move or delete an item of a client's day on to the workout or the nutrition
 * code. Both need the permission for clients.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import { flag, idOf } from '../core/values.ts';
import { removeWorkout, shiftWorkout } from '../workouts/assigned.ts';
import { removeNutrition, shiftNutrition } from './assigned-plans.ts';

const needs = TrainerConstants.CLIENTS_PERMISSION;

/** What is done alike to the workouts and the nutrition plans of a client's day. */
export const trainingItems: Area = {
  codes: {
    shift_training_item: {
      needs,
      set: (request, context) =>
        flag(request['is_nutrition_item'])
          ? shiftNutrition(request, context)
          : shiftWorkout(request, context),
    },
    delete_training_item: {
      needs,
      // Deleting tells the kind by `nutrition_id`, not by the flag that shifting uses. Without
      // such an id, the item is handled as a workout.
      set: (request, context) =>
        idOf(request['nutrition_id']) ? removeNutrition(request, context) : removeWorkout(request, context),
    },
  },
};
