import { moveItem } from '@core/records/move-item';
import { newKey } from '@core/records/new-key';
import { ExerciseMode } from '../library/exercise.model';
import { type EntryMode, type QzPlanItem, groupItems } from '../qz-plan';
import { NO_SETS, type SetTable, fromQzSets, toQzSets } from '../sets/sets';
import type { SavedQzWorkout } from '../workout.service';

/** A plan in the builder, or a client's copy of one. */
export interface QzPlan {
  readonly id?: string;
  readonly name?: string;
  readonly qz_start_notes?: string | null;
  readonly qz_end_notes?: string | null;
  readonly service_category_id?: string | null;
  /** Undefined if they weren't loaded. The plan can't be saved then. */
  readonly exercises?: readonly QzPlanItem[];
  readonly assign_id?: string;
  readonly is_recurring?: number | string | boolean | null;
  readonly assigned_date?: string | null;
}

/** An exercise or circuit in the form. */
export interface PlanEntry {
  /**
   * Stays the same when the entry moves. Its position may already have changed when a slow page handles a
   * tap.
   */
  readonly key: string;
  readonly name: string;
  readonly notes: string;
  readonly mode: EntryMode;
  readonly exercise_id: string | null;
  readonly sets: SetTable;
}

/** One exercise or circuit, or several exercises as a superset. */
export interface PlanGroup {
  readonly key: string;
  readonly entries: readonly PlanEntry[];
}

export interface PlanForm {
  readonly qz_workout_name: string;
  readonly service_category_id: string;
  readonly qz_start_notes: string;
  readonly qz_end_notes: string;
  readonly groups: readonly PlanGroup[];
}

/** The exercises after the first one are labelled "b" to "z". */
const MAX_MEMBERS = 25;
/** The planner's id for plans without a category. */
const NO_CATEGORY = 'others';

const newEntry = (mode: EntryMode): PlanEntry => ({
  key: newKey(),
  name: '',
  notes: '',
  mode,
  exercise_id: null,
  sets: NO_SETS,
});

export const newGroup = (mode: EntryMode): PlanGroup => ({ key: newKey(), entries: [newEntry(mode)] });

export function toForm(plan?: QzPlan | null, categoryId?: string | null): PlanForm {
  const chosen = categoryId === NO_CATEGORY ? '' : categoryId;
  const groups = groupItems(plan?.exercises ?? []).map(toGroup);
  return {
    qz_workout_name: plan?.name ?? '',
    service_category_id: (plan ? plan.service_category_id : chosen) ?? '',
    qz_start_notes: plan?.qz_start_notes ?? '',
    qz_end_notes: plan?.qz_end_notes ?? '',
    groups: groups.length ? groups : [newGroup(ExerciseMode.SINGLE)],
  };
}

function toGroup(items: readonly QzPlanItem[]): PlanGroup {
  const entries = items.map((item, index) => ({
    key: newKey(),
    name: item.name ?? '',
    notes: item.notes ?? '',
    // `toSave` marks it as a superset again if it still has other members.
    mode: (items.length > 1 && index === 0 ? null : item.mode) || ExerciseMode.SINGLE,
    exercise_id: item.exercise_id || null,
    sets: fromQzSets(item.exercise_sets),
  }));
  return { key: newKey(), entries };
}

/** The plan in the service's format. Groups are numbered in order. */
export function toSave({ groups, ...plan }: PlanForm): SavedQzWorkout {
  const exercises = groups.map(({ entries }, index) => [
    String(index + 1),
    entries.map((entry, position) => toItem(entry, index + 1, position === 0 && entries.length > 1)),
  ]);
  const { qz_workout_name, qz_start_notes, qz_end_notes, service_category_id } = plan;
  return {
    qz_workout_name,
    qz_start_notes,
    qz_end_notes,
    service_category_id,
    exercises: Object.fromEntries(exercises) as Readonly<Record<string, readonly QzPlanItem[]>>,
  };
}

function toItem(entry: PlanEntry, batch_id: number, isLead: boolean): QzPlanItem {
  const { name, notes, mode, exercise_id, sets } = entry;
  return {
    name,
    notes,
    mode: isLead ? ExerciseMode.SUPERSET : mode,
    exercise_id,
    batch_id,
    ...(sets.rows.length && { exercise_sets: toQzSets(sets) }),
  };
}

export const isNamed = ({ name }: PlanEntry): boolean => Boolean(name.trim());
export const areNamed = ({ groups }: PlanForm): boolean =>
  groups.every(({ entries }) => entries.every(isNamed));

// ---- changes of a group

export const withEntry = (group: PlanGroup, key: string, change: Partial<PlanEntry>): PlanGroup => ({
  ...group,
  entries: group.entries.map((entry) => (entry.key === key ? { ...entry, ...change } : entry)),
});

/** Adds an exercise to the superset. */
export function withMember({ key, entries }: PlanGroup): PlanGroup {
  const [lead, ...members] = entries;
  const added = members.length < MAX_MEMBERS ? [newEntry(ExerciseMode.SUPERSET)] : [];
  return { key, entries: [{ ...lead, mode: ExerciseMode.SUPERSET }, ...members, ...added] };
}

export const withoutMember = (group: PlanGroup, key: string): PlanGroup => ({
  ...group,
  entries: group.entries.filter((entry) => entry.key !== key),
});

export function swapWithNext({ key, entries }: PlanGroup, index: number): PlanGroup {
  const moved = moveItem(entries, index, index + 1);
  if (index > 0) return { key, entries: moved };
  const isPair = (position: number) => position < 2;
  return {
    key,
    entries: moved.map((entry, position) =>
      isPair(position) ? { ...entry, mode: ExerciseMode.SUPERSET } : entry,
    ),
  };
}
