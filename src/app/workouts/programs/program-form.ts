/*
 * Converts the service's flat list of days into weeks of seven days for the editor, and those
 * weeks into the format for saving. Reading groups the days by week number and places each by its
 * day number. Saving drops the numbers and keys, so the order of the arrays alone says which day
 * is meant.
 */
import { newKey } from '@core/records/new-key';
import { isTrue } from '@core/records/numbers';
import { counted } from '@core/records/texts';
import type { ProgramDay, SavedProgram } from '../workout-program.model';

/** A program as sent by the service. */
export interface StoredProgram {
  readonly program_id?: string;
  readonly assign_id?: string | null;
  readonly program_details?: { readonly program_name?: string; readonly program_description?: string };
  readonly week_days?: readonly StoredDay[];
}

/**
 * Numbers may arrive as text and must be converted before they are compared.
 */
interface StoredDay {
  readonly program_week_number: number | string;
  /** From 0. */
  readonly program_day_number: number | string;
  readonly is_rest_day?: number | string | boolean;
  /** The names of its plans by id. */
  readonly workouts_day?: Readonly<Record<string, unknown>> | null;
}

/** A day in the program form: a rest day, with plans, or free. */
export interface FormDay {
  /** Stays the same when the day moves. */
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

/**
 * The callback runs once for each day, so each gets a key and a plans array of its own.
 */
export const newWeek = (): readonly FormDay[] =>
  Array.from({ length: 7 }, () => ({ key: newKey(), isRest: false, plans: [] }));

export const isFree = ({ isRest, plans }: FormDay): boolean => !isRest && !plans.length;

const weekOf = (day: StoredDay): number => Number(day.program_week_number);

export const weeksText = (count: number | string = 0): string => counted(Number(count), 'week');

export function toForm(program?: StoredProgram): ProgramForm {
  const { program_name = '', program_description = '' } = program?.program_details ?? {};
  const days = program?.week_days ?? [];
  // Converting first makes '2' and 2 the same week. Gaps close up: weeks 2 and 10 become the first
  // and second, and their old numbers are lost.
  const weeks = [...new Set(days.map(weekOf))].toSorted((a, b) => a - b);
  return {
    program_name,
    program_description,
    weeks: weeks.length
      ? weeks.map((week) => toWeek(days.filter((day) => weekOf(day) === week)))
      : [newWeek()],
  };
}

function toWeek(stored: readonly StoredDay[]): readonly FormDay[] {
  // If two days share a position, the later one wins. Positions outside 0 to 6 are never looked
  // up, so such days are dropped.
  const byPosition = new Map(stored.map((day) => [Number(day.program_day_number), day]));
  // Starts from a free week, so positions without a stored day stay free and each day has its key.
  return newWeek().map((day, index) => {
    const { is_rest_day, workouts_day } = byPosition.get(index) ?? {};
    const isRest = isTrue(is_rest_day);
    // The rest flag wins over stored plans, so an opened day is never both.
    return { ...day, isRest, plans: isRest ? [] : Object.keys(workouts_day ?? {}) };
  });
}

/** The program in the service's format. Days are identified by their position. */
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
  // Tested first, so that what is neither free nor a rest day must have plans below.
  if (isFree(day)) return { unassigned_day: true };
  if (day.isRest) return { is_rest_day: true };
  // Sorted by number, so the same plans ticked in another order give the same text: 40 and 12
  // become 12,40. The copy made by toSorted leaves the form untouched.
  return { workouts_day: day.plans.toSorted((a, b) => Number(a) - Number(b)).join(',') };
}
