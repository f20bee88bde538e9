import type { Context } from '../core/context.ts';
import { kind } from '../core/kind.ts';
import { requiredName } from '../core/list.ts';
import type { Collection, Stored } from '../core/store.ts';
import { idOf, longText, text } from '../core/values.ts';
import { exerciseDrawings } from './exercise-drawings.ts';
import { bodyParts, exerciseLibrary } from './exercise-library.ts';

type Shared = Omit<(typeof exerciseLibrary)[number], 'category' | 'drawing'> & {
  readonly category_id: string;
  readonly image_url: string | null;
};
export type SharedExercise = Stored<Shared>;

/** Stored once for all businesses, so that ids are unique across them. */
function library({ service }: Context) {
  const parts: Collection<{ readonly name: string }> = service.store.collection('', 'body_part');
  const exercises: Collection<Shared> = service.store.collection('', 'exercise');
  // Businesses from older versions don't have the library yet.
  if (!exercises.size) {
    const partIds = new Map(bodyParts.map((name) => [name, parts.add({ name }).id]));
    const pictures = new Map(
      exerciseDrawings.map(([name, drawing]) => [
        name,
        service.files.add(Buffer.from(drawing), 'image/svg+xml', `${name}.svg`, 'svg'),
      ]),
    );
    for (const { category, drawing, ...exercise } of exerciseLibrary)
      exercises.add({
        ...exercise,
        category_id: partIds.get(category) ?? '',
        image_url: pictures.get(drawing) ?? null,
      });
  }
  return { parts, exercises };
}

export const bodyPartsOf = (context: Context) => library(context).parts;
export const libraryOf = (context: Context) => library(context).exercises;

/** The business's own exercises for older plans. */
export const customExercises = kind('custom_exercise', {
  name: requiredName,
  category_id: idOf,
  equipment: text,
  level: text,
  type: text,
  description: longText,
});

/** The business's own exercises for newer plans. */
export interface OwnExercise {
  readonly name: string;
  readonly qz_video_url: string;
  readonly description: string;
  readonly options: Readonly<Record<string, readonly string[]>>;
}
export const ownExercises = (context: Context): Collection<OwnExercise> => context.collection('own_exercise');

/** The business's own videos for exercises of the library. */
export const exerciseVideos = (
  context: Context,
): Collection<{ readonly exercise_id: string; readonly video_link: string }> =>
  context.collection('exercise_video');

/** Adds the business's own videos to exercises. Create this once per list. */
export function withVideos(context: Context) {
  const links = new Map(
    exerciseVideos(context)
      .all()
      .map((video) => [video.exercise_id, video.video_link]),
  );
  return <T extends { readonly id: string }>(exercise: T) => ({
    ...exercise,
    video_link: links.get(exercise.id) ?? null,
  });
}
