import { moveItem } from '@core/records/move-item';
import { newKey } from '@core/records/new-key';
import { ExerciseMode } from '../library/exercise.model';
import { type EntryMode, type QzPlanItem, groupItems } from '../qz-plan';
import { NO_SETS, type SetTable, fromQzSets, toQzSets } from '../sets/sets';
import type { SavedQzWorkout } from '../workout.service';

/** A plan that is opened in the builder, with its exercises; also the copy of it that a client has. */
export interface QzPlan {
  readonly id?: string;
  readonly name?: string;
  readonly qz_start_notes?: string | null;
  readonly qz_end_notes?: string | null;
  readonly service_category_id?: string | null;
  /** Missing when they were never read: such a plan can't be saved. */
  readonly exercises?: readonly QzPlanItem[];
  readonly assign_id?: string;
  readonly is_recurring?: number | string | boolean | null;
  readonly assigned_date?: string | null;
}

/** An exercise or a circuit while the plan is being written. */
export interface PlanEntry {
  /** Stays with it wherever it moves: by the time that a slow page hears of a tap, its place may be another one's. */
  readonly key: string;
  readonly name: string;
  readonly notes: string;
  readonly mode: EntryMode;
  readonly exercise_id: string | null;
  readonly sets: SetTable;
}

/** Entries that are done in turn; the first one leads, and most groups have no other. */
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

/** How many can follow the one that leads: the letters end with z. */
const MOST_MEMBERS = 25;
/** The planner's name for the plans without a category. */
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
  const entries = items.map((item, at) => ({
    key: newKey(),
    name: item.name ?? '',
    notes: item.notes ?? '',
    // By its members it is a superset again when it is saved. Should they all be removed, it is none.
    mode: (items.length > 1 && at === 0 ? null : item.mode) || ExerciseMode.SINGLE,
    exercise_id: item.exercise_id || null,
    sets: fromQzSets(item.exercise_sets),
  }));
  return { key: newKey(), entries };
}

/** What the service gets. The groups are numbered as they stand. */
export function toSave({ groups, ...plan }: PlanForm): SavedQzWorkout {
  const exercises = groups.map(({ entries }, at) => [
    String(at + 1),
    entries.map((entry, place) => toItem(entry, at + 1, place === 0 && entries.length > 1)),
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

/** One exercise more that is done in turn with the others. */
export function withMember({ key, entries }: PlanGroup): PlanGroup {
  const [lead, ...members] = entries;
  const added = members.length < MOST_MEMBERS ? [newEntry(ExerciseMode.SUPERSET)] : [];
  return { key, entries: [{ ...lead, mode: ExerciseMode.SUPERSET }, ...members, ...added] };
}

export const withoutMember = (group: PlanGroup, key: string): PlanGroup => ({
  ...group,
  entries: group.entries.filter((entry) => entry.key !== key),
});

/** An exercise changes places with the next one. */
export function withNextFirst({ key, entries }: PlanGroup, at: number): PlanGroup {
  const moved = moveItem(entries, at, at + 1);
  if (at > 0) return { key, entries: moved };
  const isPair = (place: number) => place < 2;
  return {
    key,
    entries: moved.map((entry, place) => (isPair(place) ? { ...entry, mode: ExerciseMode.SUPERSET } : entry)),
  };
}
