import type { Context } from '../core/context.ts';
import { kind } from '../core/kind.ts';
import type { Collection } from '../core/store.ts';
import { flag, text } from '../core/values.ts';

/** The business's workout plans. */
export const plans = kind('workout_plan', { name: text, is_qz_workout: flag });

/** Which plans an event goes by, in their order. */
export const eventPlans = (
  context: Context,
): Collection<{ readonly event_id: string; readonly plan_ids: readonly string[] }> =>
  context.collection('event_plans');
