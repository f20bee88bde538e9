import { format } from 'date-fns';
import { isDeepStrictEqual } from 'node:util';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { firstOf } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import type { Collection, Stored } from '../core/store.ts';
import { pick } from '../core/values.ts';
import { chosenDays, firstDay, isWeekly, lastPlannedDay, weekdaysIn } from './repeat.ts';
import type { Repeat } from './repeat.ts';

// Each day of a series is a record of its own: an event, a client's workout or nutrition plan, an available time. The
// same rule holds for all of them:
// - A day that was moved, changed or removed alone stays that way.
// - Changing or ending a series only affects its own days, and none that are recorded or reconciled.

export interface SeriesDay {
  readonly series: string | null;
  /** The day on which the series has it, if it was moved alone. */
  readonly series_date?: string | null;
}

export interface DaySeries extends Repeat {
  readonly start: string;
  /** The last day up to which days have been added; "" if none were. */
  readonly made_until: string;
}

/** A new series with the days of the next year. It begins on the first chosen day from `day` on. */
export function beginSeries<R extends Repeat>(repeat: R, day: string, { now }: Context): R & DaySeries {
  const start = firstDay(repeat, day);
  return { ...repeat, start, made_until: lastPlannedDay(repeat, start, now) };
}

/** The days that the series has had so far, including those that were moved or removed alone since. */
export const daysUntilNow = (series: DaySeries): readonly string[] =>
  series.made_until < series.start ? [] : chosenDays(series, series.start, series.made_until);

/** Continues a series as time goes on, and returns its new days, which must be added. */
export function advanceSeries<S extends DaySeries>(
  { now }: Context,
  all: Collection<S>,
  series: Stored<S>,
): readonly string[] {
  const made_until = lastPlannedDay(series, series.start, now);
  if (made_until <= series.made_until) return [];
  all.change(series.id, { made_until } as Partial<S>);
  return chosenDays(series, series.start, made_until).filter((day) => day > series.made_until);
}

/** The changes that end a series before this day, unless it has ended earlier. */
export function endBefore(series: DaySeries, day: string): Pick<DaySeries, 'repeat_end' | 'made_until'> {
  const last = addDays(day, -1);
  const repeat_end = series.repeat_end && series.repeat_end < last ? series.repeat_end : last;
  return { repeat_end, made_until: series.made_until < repeat_end ? series.made_until : repeat_end };
}

/**
 * The client's other series of a plan that still have some of these days. The other days of those series were moved or
 * removed alone, so a new series must not add them again.
 */
const sharingDays = <S extends DaySeries>(
  others: readonly Stored<S>[],
  scheduled: ReadonlySet<string | null>,
  days: readonly (string | null)[],
): readonly Stored<S>[] => {
  const present = days.filter((day) => scheduled.has(day));
  return others.filter((series) => {
    const own = new Set<string | null>(daysUntilNow(series));
    return present.some((day) => own.has(day));
  });
};

/** The later end of two series. Null if one of them has no end. */
const laterEnd = (one: Repeat, other: Repeat): string | null =>
  one.repeat_end && other.repeat_end && (one.repeat_end > other.repeat_end ? one : other).repeat_end;

/** Equal for series with the same days, apart from their start and end. */
export const patternOf = (series: DaySeries): string => {
  const { repeat_type, frequency, repeat_on, start } = series;
  const monthly = repeat_type === RepeatTypes.MONTHLY_TYPE && (Number(repeat_on) || Number(start.slice(8)));
  return [repeat_type, frequency, isWeekly(series) ? weekdaysIn(repeat_on, start) : monthly].join();
};

/** Whether `next` has the same days as a series that is still running when it starts. */
const isContinuedBy = (series: DaySeries, next: DaySeries): boolean =>
  patternOf(series) === patternOf(next) &&
  (series.repeat_end ?? next.start) >= next.start &&
  chosenDays(series, series.start, next.start).includes(next.start);

interface Present<S> {
  /** The client's other series of the plan. */
  readonly others: readonly Stored<S>[];
  /** The days that the client's copies were scheduled for, before any was moved. */
  readonly scheduled: ReadonlySet<string | null>;
}

/**
 * Gives a client a plan on these days: starts a series, or continues one that has the same days, with the new `version`
 * of the plan. `newDays` has none that were moved or removed alone.
 */
export function startOrContinue<S extends DaySeries>(
  context: Context,
  all: Collection<S>,
  plan: S,
  days: readonly (string | null)[],
  { others, scheduled }: Present<S>,
  version: Partial<S>,
): { readonly series: Stored<S>; readonly newDays: readonly string[] } {
  const sharing = sharingDays(others, scheduled, days);
  const existing = sharing.find((other) => isContinuedBy(other, plan));
  const repeat_end = existing && laterEnd(existing, plan);
  if (existing && repeat_end === existing.repeat_end) return { series: existing, newDays: [] };
  const series = existing ? all.change(existing.id, { ...version, repeat_end }) : all.add(plan);
  const known = new Set(existing ? [] : sharing.flatMap(daysUntilNow));
  const newDays = advanceSeries(context, all, series);
  return { series, newDays: newDays.filter((day) => !known.has(day)) };
}

/**
 * The part of a series change that applies to a later day: every field that wasn't changed for that day alone. `earlier` has
 * the previous values of the changed day and of the series. Fields in `together` count as one value, such as a start and an
 * end.
 */
export function followedChange<T extends object>(
  change: Partial<T>,
  later: T,
  earlier: readonly T[],
  together: readonly (keyof T)[] = [],
): Partial<T> {
  const isOwn = (name: keyof T) =>
    ![change, ...earlier].some((one) => isDeepStrictEqual(one[name], later[name]));
  const hasOwnGroup = together.some(isOwn);
  const names = (Object.keys(change) as (keyof T)[]).filter((name) =>
    together.includes(name) ? !hasOwnGroup : !isOwn(name),
  );
  return pick(change as T, ...names);
}

export const NOT_CHANGED = 'On these days, some details stay as they were';
export const LEFT_AS_IS = 'Moved, removed or changed separately before, so left as they are';
export const STILL_ASSIGNED = 'Still assigned on these days by another series or program';

/** Tells the trainer which days don't have the change, or are still there. */
export const keptNote = (text: string, days: readonly (string | null)[]): { readonly kept_note?: string } => {
  const names = [...new Set(days)]
    .sort()
    .map((day) => (day ? format(dateOf(day), 'EEE d MMM') : 'unscheduled'));
  return names.length ? { kept_note: `${text}: ${firstOf(names).join(', ')}.` } : {};
};

/** Something else that has the same days, such as another series of the same plan. */
export interface Owner<D> {
  readonly has: (day: D) => boolean;
  /** The fields that make a day belong to it. */
  readonly fields: Partial<D>;
}

/**
 * If several series have the same thing on a day, it exists only once. When one of them ends, call this with its days:
 * each goes to another series that has it too. Returns the days that no other one has.
 */
export const passOn = <D extends object>(
  all: Collection<D>,
  days: readonly Stored<D>[],
  others: readonly Owner<D>[],
): readonly Stored<D>[] =>
  days.filter((day) => {
    const next = others.find(({ has }) => has(day));
    if (next) all.change(day.id, next.fields);
    return !next;
  });
