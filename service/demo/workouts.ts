import type { Context } from '../core/context.ts';
import { bodyPartsOf, customExercises, ownExercises } from '../workouts/exercise-record.ts';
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

/** What the business has added to the exercises that everybody has. */
export function addExercises(context: Context): void {
  const partOf = (name: string) => bodyPartsOf(context).where((part) => part.name === name)[0]?.id ?? null;
  const own = { equipment: 'Band', level: 'Beginner', type: 'Strength' };
  customExercises(context).add({
    ...own,
    name: 'Banded hip hinge',
    category_id: partOf('Glutes'),
    description:
      'Put the band over your hips, step away from the anchor, and push your hips back against the pull.',
  });
  customExercises(context).add({
    ...own,
    name: 'Wall sit with ball squeeze',
    category_id: partOf('Legs'),
    equipment: 'Ball',
    description: 'Sit against the wall and press the ball between your knees for five breaths.',
  });
  ownExercises(context).add({
    name: 'Sled push, 20 metres, with a heavy load',
    qz_video_url: 'https://vimeo.com/824190362',
    description: 'Arms straight, hips low. Push hard for 20 metres, then walk back.',
    options: { qz_type_of_movement: ['Conditioning'], qz_primary_muscles: ['Quadriceps', 'Calves'] },
  });
}
