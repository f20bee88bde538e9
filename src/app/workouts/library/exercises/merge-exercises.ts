import { searchTest } from '@core/records/texts';
import { ExerciseModel } from '../exercise.model';

/** The business's older exercises that the search finds, then a page of the library. What comes twice stays where it was first. */
export function mergeExercises(
  customs: readonly object[],
  page: readonly object[],
  text: string,
): readonly ExerciseModel[] {
  const isFound = searchTest(text);
  const own = customs.map((exercise) => new ExerciseModel({ ...exercise, is_custom_exercise: true }));
  const all = [...own.filter(({ name }) => isFound(name)), ...page.map((row) => new ExerciseModel(row))];
  return [...new Map(all.toReversed().map((exercise) => [exercise.id, exercise])).values()].toReversed();
}
