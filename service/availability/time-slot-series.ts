import { isDeepStrictEqual } from 'node:util';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { pick } from '../core/values.ts';
import {
  beginSeries,
  advanceSeries,
  daysUntilNow,
  NOT_CHANGED,
  endBefore,
  followedChange,
  keptNote,
} from '../series/series-days.ts';
import type { DaySeries } from '../series/series-days.ts';
import { timeSlots } from './time-slot-record.ts';
import type { Recurrence, SlotValues, TimeSlot } from './time-slot-record.ts';
import { removedHours } from './working-hours.ts';

/** A time slot that repeats, with what its days have in common until one is changed alone. */
interface TimeSlotSeries extends DaySeries {
  readonly values: SlotValues;
  readonly recurrence: Recurrence;
}

const timeSlotSeries = (context: Context): Collection<TimeSlotSeries> =>
  context.collection('time_slot_series');

const TYPES = new Map<string, string>(
  Object.entries({
    [RepeatTypes.WEEKLY_NUM_TYPE]: RepeatTypes.WEEKLY_TYPE,
    [RepeatTypes.MONTHLY_NUM_TYPE]: RepeatTypes.MONTHLY_TYPE,
    [RepeatTypes.YEARLY_NUM_TYPE]: RepeatTypes.YEARLY_TYPE,
    [RepeatTypes.RANGE_TYPE]: RepeatTypes.DAILY_TYPE,
  }),
);

/** A new series, entered on `day`. */
function newSeries(
  context: Context,
  values: SlotValues,
  recurrence: Recurrence,
  day: string,
): TimeSlotSeries {
  const { type, frequency, days, until, from, to } = recurrence;
  const isRange = type === RepeatTypes.RANGE_TYPE;
  const repeat_type = TYPES.get(type);
  if (!repeat_type) throw refuse('Please choose how often it repeats.');
  const repeat_end = isRange ? to : until;
  const repeat = { repeat_type, frequency: isRange ? 1 : frequency, repeat_on: days.join(','), repeat_end };
  const series = beginSeries(repeat, (isRange && from) || day, context);
  if (repeat_end && repeat_end < series.start) throw refuse('End date should not be less than start date');
  return { ...series, values, recurrence };
}

const slotOn = ({ values, recurrence }: TimeSlotSeries, date: string, series: string | null): TimeSlot => ({
  ...values,
  date,
  series,
  recurrence,
});

/** What a save would do, so that the question about overlaps and the save use the same plan. */
interface SlotPlan {
  readonly slots: readonly TimeSlot[];
  /** The stored time slots that these replace, in the same order. */
  readonly replaced: readonly Stored<TimeSlot>[];
  /** Says which later days were changed alone and keep their own time, trainer or description. */
  readonly note: object;
  readonly store: () => void;
}

export function planNewSlots(
  context: Context,
  values: SlotValues,
  recurrence: Recurrence | null,
  day: string,
): SlotPlan {
  const series = recurrence && newSeries(context, values, recurrence, day);
  const slots = series
    ? daysUntilNow(series).map((date) => slotOn(series, date, null))
    : [{ ...values, date: day, series: null, recurrence }];
  const store = () => {
    const id = series && timeSlotSeries(context).add(series).id;
    for (const slot of slots) timeSlots(context).add({ ...slot, series: id });
  };
  return { slots, replaced: [], note: {}, store };
}

/** Adds the days that are now within a year. */
export function continueTimeSlots(context: Context): void {
  for (const series of timeSlotSeries(context).all())
    for (const date of advanceSeries(context, timeSlotSeries(context), series))
      timeSlots(context).add(slotOn(series, date, series.id));
}

export function removeTimeSlotsOf(context: Context, trainerId: string): void {
  for (const { id } of timeSlots(context).where(({ trainer_id }) => trainer_id === trainerId))
    timeSlots(context).remove(id);
  for (const { id } of timeSlotSeries(context).where(({ values }) => values.trainer_id === trainerId))
    timeSlotSeries(context).remove(id);
  for (const { id } of removedHours(context).where(({ trainer_id }) => trainer_id === trainerId))
    removedHours(context).remove(id);
}

/** The later time slots of the same series. */
const laterSlots = (context: Context, { series, date }: TimeSlot): readonly Stored<TimeSlot>[] =>
  series ? timeSlots(context).where((other) => other.series === series && other.date > date) : [];

/** Fields that only make sense together. */
const TIME: readonly (keyof SlotValues)[] = ['wholeday', 'seconds_from', 'seconds_to'];

/** Plans how the values of a time slot change and, with `isSeries`, those of the later ones. */
export function planChange(
  context: Context,
  before: Stored<TimeSlot>,
  values: SlotValues,
  isSeries: boolean,
): SlotPlan {
  const later = isSeries ? laterSlots(context, before) : [];
  const series = isSeries ? timeSlotSeries(context).find(before.series) : undefined;
  const isChanged = (name: keyof SlotValues) => values[name] !== before[name];
  const names = Object.keys(values) as (keyof SlotValues)[];
  const changed = names.filter((name) => (TIME.includes(name) ? TIME.some(isChanged) : isChanged(name)));
  // Without a change, the later ones get the same values: this one may have been changed alone before, or the reply to the
  // same save was lost.
  const change = changed.length ? pick(values, ...changed) : values;
  const earlier = series ? [before, series.values] : [before];
  const slots = [
    { ...before, ...values },
    ...later.map((slot) => ({ ...slot, ...followedChange<SlotValues>(change, slot, earlier, TIME) })),
  ];
  const hasChange = (slot: TimeSlot) => isDeepStrictEqual(slot, { ...slot, ...change });
  const kept = slots.filter((slot) => !hasChange(slot)).map(({ date }) => date);
  return {
    slots,
    replaced: [before, ...later],
    note: keptNote(NOT_CHANGED, kept),
    store: () => {
      for (const slot of slots) timeSlots(context).change(slot.id, slot);
      if (series) timeSlotSeries(context).change(series.id, { values: { ...series.values, ...change } });
    },
  };
}

/** The later time slots that are removed with this one. A day off among available times stays a day off. */
export const laterAlike = (context: Context, slot: TimeSlot): readonly Stored<TimeSlot>[] =>
  laterSlots(context, slot).filter(({ is_blocked }) => is_blocked === slot.is_blocked);

/** Removes a time slot and, with `isSeries`, the later ones. Names those that stay. */
export function removeSlots(context: Context, slot: Stored<TimeSlot>, isSeries: boolean): object {
  const later = isSeries ? laterSlots(context, slot) : [];
  const gone = [slot, ...(isSeries ? laterAlike(context, slot) : [])];
  for (const { id } of gone) timeSlots(context).remove(id);
  // Some days may have been given to another trainer.
  if (isSeries && !slot.is_blocked)
    for (const trainer_id of new Set(gone.map((other) => other.trainer_id)))
      removedHours(context).add({ trainer_id, date: slot.date });
  const series = isSeries ? timeSlotSeries(context).find(slot.series) : undefined;
  if (series?.values.is_blocked === slot.is_blocked)
    timeSlotSeries(context).change(series.id, endBefore(series, slot.date));
  const kept = later.filter(({ is_blocked }) => is_blocked !== slot.is_blocked).map(({ date }) => date);
  return keptNote(slot.is_blocked ? 'Still available' : 'Still unavailable', kept);
}
