import { newKey } from '@core/records/new-key';
import { isTrue } from '@core/records/numbers';
import { counted } from '@core/records/texts';
import type { ProgramDay, SavedProgram } from '../workout-program.model';

/** A program as the service tells of it. */
export interface StoredProgram {
  readonly program_id?: string;
  readonly assign_id?: string | null;
  readonly program_details?: { readonly program_name?: string; readonly program_description?: string };
  readonly week_days?: readonly StoredDay[];
}

interface StoredDay {
  readonly program_week_number: number | string;
  /** From 0. */
  readonly program_day_number: number | string;
  readonly is_rest_day?: number | string | boolean;
  /** By the ids of its plans. */
  readonly workouts_day?: Readonly<Record<string, unknown>> | null;
}

/** A day while the program is being written: for rest, with plans, or free. */
export interface FormDay {
  /** Stays with it wherever it moves. */
  readonly key: string;
  readonly isRest: boolean;
  /** The ids of its plans. */
  readonly plans: readonly string[];
}

export interface ProgramForm {
  readonly program_name: string;
  readonly program_description: string;
  /** Seven days each. */
  readonly weeks: readonly (readonly FormDay[])[];
}

export const newWeek = (): readonly FormDay[] =>
  Array.from({ length: 7 }, () => ({ key: newKey(), isRest: false, plans: [] }));

export const isFree = ({ isRest, plans }: FormDay): boolean => !isRest && !plans.length;

const weekOf = (day: StoredDay): number => Number(day.program_week_number);

export const weeksText = (count: number | string = 0): string => counted(Number(count), 'week');

export function toForm(program?: StoredProgram): ProgramForm {
  const { program_name = '', program_description = '' } = program?.program_details ?? {};
  const days = program?.week_days ?? [];
  const weeks = [...new Set(days.map(weekOf))].toSorted((one, other) => one - other);
  return {
    program_name,
    program_description,
    weeks: weeks.length
      ? weeks.map((week) => toWeek(days.filter((day) => weekOf(day) === week)))
      : [newWeek()],
  };
}

function toWeek(stored: readonly StoredDay[]): readonly FormDay[] {
  const byPlace = new Map(stored.map((day) => [Number(day.program_day_number), day]));
  return newWeek().map((day, at) => {
    const { is_rest_day, workouts_day } = byPlace.get(at) ?? {};
    const isRest = isTrue(is_rest_day);
    return { ...day, isRest, plans: isRest ? [] : Object.keys(workouts_day ?? {}) };
  });
}

/** What the service gets: the place of a day says when it is. */
export function toSave(
  { program_name, program_description, weeks }: ProgramForm,
  stored?: StoredProgram,
): SavedProgram {
  return {
    program_details: { program_name, program_description },
    week_days: weeks.map((days) => days.map(toSavedDay)),
    program_id: stored?.program_id ?? '',
    assign_id: stored ? (stored.assign_id ?? null) : '',
  };
}

function toSavedDay(day: FormDay): ProgramDay {
  if (isFree(day)) return { unassigned_day: true };
  if (day.isRest) return { is_rest_day: true };
  return { workouts_day: day.plans.toSorted((one, other) => Number(one) - Number(other)).join(',') };
}
