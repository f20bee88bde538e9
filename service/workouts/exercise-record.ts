import type { Context, Service } from '../core/context.ts';
import { kind } from '../core/kind.ts';
import { required } from '../core/list.ts';
import type { Collection, Stored } from '../core/store.ts';
import { idOf, longText, text } from '../core/values.ts';
import { drawExercise, drawingNames } from './exercise-drawings.ts';
import { bodyParts, exerciseLibrary } from './exercise-library.ts';
import type { LibraryExercise } from './exercise-library.ts';

type Shared = Omit<LibraryExercise, 'category' | 'drawing'> & {
  readonly category_id: string;
  readonly image_url: string | null;
};

const partsIn = ({ store }: Service) => store.collection<{ readonly name: string }>('', 'body_part');
const sharedIn = ({ store }: Service) => store.collection<Shared>('', 'exercise');

/** Keeps the library once for all businesses, so that its exercises have ids of the one sequence. */
function fillLibrary(service: Service): void {
  const idsOf = new Map(bodyParts.map((name) => [name, partsIn(service).add({ name }).id]));
  const pictures = new Map(
    drawingNames.map((name) => {
      const content = Buffer.from(drawExercise(name) ?? '');
      return [name, service.files.add(content, 'image/svg+xml', `${name}.svg`, 'svg')];
    }),
  );
  for (const { category, drawing, ...exercise } of exerciseLibrary)
    sharedIn(service).add({
      ...exercise,
      category_id: idsOf.get(category) ?? '',
      image_url: pictures.get(drawing) ?? null,
    });
}

function filled<T extends object>(
  context: Context,
  records: (service: Service) => Collection<T>,
): Collection<T> {
  const found = records(context.service);
  // Businesses are older than the library.
  if (!found.size) fillLibrary(context.service);
  return found;
}

export const bodyPartsOf = (context: Context) => filled(context, partsIn);
export const libraryOf = (context: Context): Collection<Shared> => filled(context, sharedIn);
export type SharedExercise = Stored<Shared>;

/** Those that the business has added to the older library. */
export const customExercises = kind('custom_exercise', {
  name: required,
  category_id: idOf,
  equipment: text,
  level: text,
  type: text,
  description: longText,
});

/** Those that the business has added to the newer one, with the options that tell them apart. */
export interface OwnExercise {
  readonly name: string;
  readonly qz_video_url: string;
  readonly description: string;
  readonly options: Readonly<Record<string, readonly string[]>>;
}
export const ownExercises = (context: Context): Collection<OwnExercise> => context.collection('own_exercise');

/** The business's own videos of older exercises. */
export const exerciseVideos = (
  context: Context,
): Collection<{ readonly exercise_id: string; readonly video_link: string }> =>
  context.collection('exercise_video');

/** The older exercises with the business's own videos; made once for a whole list. */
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
