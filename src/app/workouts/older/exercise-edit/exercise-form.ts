import { ExerciseConstants } from '../../exercise.constants';
import type { PlanSets } from '../../plan-exercise';
import { type SetTable, fromPlanSets, toPlanSets, withCount } from '../../sets/sets';
import { PlanEntry } from '../plan-entry';

type ExerciseKind = keyof typeof ExerciseConstants.EXERCISE_TYPE;

interface Part {
  readonly exercise: PlanEntry;
  readonly sets: SetTable;
}

/** The form of an exercise in an older plan. */
export interface ExerciseForm {
  readonly kind: ExerciseKind;
  /** The number of sets or, for a circuit, of identical rounds. */
  readonly count: number;
  /** The exercise, followed by the others in its superset. */
  readonly parts: readonly Part[];
}

const MAX_SETS = 30;

const KINDS = Object.entries(ExerciseConstants.EXERCISE_TYPE) as [ExerciseKind, string][];

export const exerciseKinds = KINDS.map(([id, name]) => ({ id, name })).sort((a, b) =>
  a.id.localeCompare(b.id),
);

/** The number of sets to choose from. Existing plans may have more than the maximum. */
export const countsFor = (count: number): readonly { readonly id: string; readonly name: string }[] =>
  Array.from({ length: Math.max(MAX_SETS, count) }, (_, index) => String(index + 1)).map((id) => ({
    id,
    name: id,
  }));

export function toForm(exercise: PlanEntry, defaults: PlanSets): ExerciseForm {
  const { type, exercises_count, sub_exercises = [] } = exercise;
  const parts = [exercise, ...sub_exercises].map((each) => toPart(each, defaults));
  const count = Math.trunc(Number(exercises_count));
  return aligned({
    kind: KINDS.find((names) => names.includes(type ?? ''))?.[0] ?? 'Sets',
    count: count > 0 ? count : Math.max(1, parts[0].sets.rows.length),
    parts,
  });
}

export function toEntry({ kind, count, parts }: ExerciseForm): PlanEntry {
  const [main, ...sub_exercises] = parts.map(({ exercise, sets }) => {
    const before = exercise.sets;
    const records = before && 'records' in before ? before.records : undefined;
    return { ...exercise, exercises_count: count, sets: toPlanSets(sets, records) };
  });
  return new PlanEntry({ ...main, type: ExerciseConstants.EXERCISE_TYPE[kind], sub_exercises });
}

/** Gives each exercise the right number of sets: a circuit has one set for all rounds. */
export const aligned = ({ kind, count, parts }: ExerciseForm): ExerciseForm => ({
  kind,
  count,
  parts: parts.map(({ exercise, sets }) => ({
    exercise,
    sets: withCount(sets, kind === 'CircuitsRounds' ? 1 : count),
  })),
});

export const withAdded = (
  form: ExerciseForm,
  exercises: readonly PlanEntry[],
  defaults: PlanSets,
): ExerciseForm =>
  aligned({ ...form, parts: [...form.parts, ...exercises.map((exercise) => toPart(exercise, defaults))] });

/** The measurements that a column can switch to: any that no other column uses, or "not applicable". */
export function measurementsFor(
  { names }: SetTable,
  types: Readonly<Record<string, string>>,
): readonly string[] {
  const used = new Set(names);
  return Object.entries(types)
    .filter(([key, name]) => key === 'NA' || !used.has(name))
    .map(([, name]) => name);
}

function toPart(exercise: PlanEntry, defaults: PlanSets): Part {
  const sets = fromPlanSets(exercise.sets);
  return { exercise, sets: sets.rows.length ? sets : fromPlanSets(defaults) };
}
