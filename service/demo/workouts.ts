import type { Context } from '../core/context.ts';
import { plans } from '../workouts/plan-record.ts';

const NAMES = [
  'Full body A',
  'Full body B',
  'Upper body strength',
  'Lower body strength',
  'Kettlebell circuit',
  'Hip and shoulder mobility',
] as const;

export function addWorkouts(context: Context): void {
  for (const name of NAMES) plans(context).add({ name, is_qz_workout: 1 });
}
