import { format } from 'date-fns';
import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';

/** How a time slot repeats, in the app's codes. */
export interface Recurrence {
  readonly type: string;
  readonly frequency: number;
  readonly days: readonly string[];
  readonly until: string | null;
  readonly from: string | null;
  readonly to: string | null;
}

/** A part of a day in which a trainer can or can't be booked. A repeating one has a record for each day. */
export interface TimeSlot {
  readonly date: string;
  readonly is_blocked: 0 | 1;
  readonly wholeday: 0 | 1;
  /** Since midnight. */
  readonly seconds_from: number;
  readonly seconds_to: number;
  readonly block_description: string;
  readonly trainer_id: string | null;
  readonly created_by: string | null;
  /** Shared by all days of a repeating time slot. */
  readonly series: string | null;
  readonly recurrence: Recurrence | null;
}

/** The fields that don't depend on the day. */
export type SlotValues = Omit<TimeSlot, 'date' | 'series' | 'recurrence'>;

export const timeSlots = (context: Context): Collection<TimeSlot> => context.collection('time_window');

/** "09:30:00" */
export function secondsAt(time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * 3600 + minutes * 60;
}

export const DAY = 86_400;

/** Formats seconds since midnight. */
export const clock = (seconds: number, pattern: string) =>
  format(new Date(2000, 0, 1, 0, 0, seconds % DAY), pattern);
