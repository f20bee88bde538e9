/*
 * Prepares an exercise for the editor: picks out its chosen options, tells which fields still need
 * input, and builds the record to save.
 */
import { isEmpty } from '@core/records/texts';
import { type ExerciseField, chosenOptions } from '../exercise-options.model';
import type { ExerciseModel } from '../exercise.model';
import { isVideoAddress } from '../video-address';

/** The selected options by field name. */
export type ChosenOptions = Readonly<Record<string, readonly string[]>>;

export const optionsOf = (exercise: ExerciseModel | null, fields: readonly ExerciseField[]): ChosenOptions =>
  Object.fromEntries(fields.map(({ value }) => [value, chosenOptions(exercise, value)]));

/**
 * A filled video field that holds no address, such as 'a video', gives the message instead of
 * `true`.
 */
export const missing = ({ name, qz_video_url, description }: ExerciseModel) => ({
  name: isEmpty(name),
  qz_video_url: isEmpty(qz_video_url) || (!isVideoAddress(qz_video_url) && 'Please enter a valid URL'),
  description: isEmpty(description),
});

/**
 * A null `id` adds no `exercise_id` key.
 */
export const toSave = ({ id, name, qz_video_url, description }: ExerciseModel, options: ChosenOptions) => ({
  name: name.trim(),
  qz_video_url: qz_video_url?.trim(),
  description,
  ...options,
  ...(id && { exercise_id: id }),
});
