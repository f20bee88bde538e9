import { RepeatTypes as Repeat } from '@core/constants/repeat-types';
import type { ServerRecord } from '@core/data/reply';
import type { TrainerModel } from '@core/people/trainer.model';
import { now } from '@core/records/clock';
import {
  DAY_PATTERN,
  TIME_PATTERN,
  format,
  isCorrectDateRange,
  minutesOf,
  parse,
  toDay,
} from '@core/records/days';
import { bulletList } from '@core/records/markup';
import { isTrue } from '@core/records/numbers';
import { lengthText } from '@core/records/texts';
import { BlockFrameModel } from '@app/calendar/block-frame.model';
import { type EventHead, headOf, shortTime } from '../event/event-head';

export const FREQUENCY_TYPES = [
  { key: Repeat.WEEKLY_NUM_TYPE, title: 'Weekly' },
  { key: Repeat.FORTNIGHT_NUM_TYPE, title: 'Fortnightly' },
  { key: Repeat.MONTHLY_NUM_TYPE, title: 'Monthly' },
  { key: Repeat.YEARLY_NUM_TYPE, title: 'Yearly' },
  { key: Repeat.RANGE_TYPE, title: 'Date range' },
] as const;

/** Which fields a recurring option needs. */
export const needsOf = (type: string | null | undefined) => {
  const isWeekly = type === Repeat.WEEKLY_NUM_TYPE || type === Repeat.FORTNIGHT_NUM_TYPE;
  return {
    days: isWeekly,
    end: isWeekly || type === Repeat.MONTHLY_NUM_TYPE,
    range: type === Repeat.RANGE_TYPE,
  };
};

/** Creates a whole-day time slot without a type or end date. The user has to choose those. */
export const newTimeslot = (date: string, creatorId: string | null): BlockFrameModel =>
  new BlockFrameModel({
    date,
    until_date: '',
    type: '',
    block_description: '',
    trainer_id: creatorId,
    slot_trainer_id: '',
    wholeday: true,
    frequency_type: null,
    frequency: 1,
  });

/** Converts a time slot from the calendar. It has the trainer, but not all details. */
export function fromCalendar(given: Partial<BlockFrameModel>): BlockFrameModel {
  const { AVAIL_TYPE, BLOCKED_TYPE } = BlockFrameModel;
  return new BlockFrameModel({
    ...given,
    type: given.type || (isTrue(given.is_blocked) ? BLOCKED_TYPE : AVAIL_TYPE),
    slot_trainer_id: given.slot_trainer_id ?? given.trainer_id ?? null,
  });
}

/** The time slots of a month. Recurring ones have an entry for each day. */
export interface Month {
  readonly avail?: readonly BlockFrameModel[];
  readonly blocked?: readonly BlockFrameModel[];
}

/** A time slot as the service sends it. */
export interface TimeslotDetails extends Readonly<Record<string, unknown>> {
  /** The bookings left without available time if it is removed, alone or with the later ones. */
  readonly cross_events?: string;
  readonly all_cross_events?: string;
}

const LONG_DAY_PATTERN = 'dd MMMM, yyyy';

/** Adds the details from the service. They don't include the trainer, so that is kept. */
export function withDetails(
  { id, date, slot_trainer_id }: BlockFrameModel,
  details: TimeslotDetails,
): BlockFrameModel {
  const frequency_type = details['recurring_type'] ? String(details['recurring_type']) : null;
  const needs = needsOf(frequency_type);
  const wholeday = isTrue(details['whole_day']);
  const time = (name: string) => format(TIME_PATTERN, String(details[name]), 'hh:mm a');
  const day = (name: string) => format(DAY_PATTERN, String(details[name]), LONG_DAY_PATTERN);
  const days = Object.keys(Repeat.WEEK_COLS).filter((key) =>
    isTrue(details[`repeat_days${Number(key) % 7}`]),
  );
  return new BlockFrameModel({
    id,
    date,
    slot_trainer_id,
    type: isTrue(details['block_type']) ? BlockFrameModel.BLOCKED_TYPE : BlockFrameModel.AVAIL_TYPE,
    trainer_id: details['create_slot_trainer'],
    block_description: details['block_description'] ?? '',
    wholeday,
    ...(!wholeday && { start_time: time('time_from'), end_time: time('time_to') }),
    is_recurring: details['is_recurring'],
    frequency_type,
    frequency: details['frequency'] || 1,
    until_date: needs.end ? day('until_date') : toDay(now()),
    ...(needs.days && { repeat_days: Object.fromEntries(days.map((key) => [key, true])) }),
    ...(needs.range && { start_date: day('range_date_from'), end_date: day('range_date_to') }),
  });
}

// Changes that also affect other fields

export const withWholeDay = (slot: BlockFrameModel, wholeday: boolean): BlockFrameModel => ({
  ...slot,
  wholeday,
  ...(!wholeday && { start_time: '09:00', end_time: '18:00' }),
});

export const withRecurring = (slot: BlockFrameModel, is_recurring: boolean): BlockFrameModel => ({
  ...(is_recurring ? withFrequency(slot, Repeat.WEEKLY_NUM_TYPE) : slot),
  is_recurring,
});

/** Weekly series start with the weekday of the date selected. */
export const withFrequency = (slot: BlockFrameModel, frequency_type: string): BlockFrameModel => ({
  ...slot,
  frequency_type,
  ...(needsOf(frequency_type).days && {
    repeat_days: { [parse(slot.date).getDay() || 7]: true },
  }),
});

export const chosenDays = ({ repeat_days }: BlockFrameModel): readonly string[] =>
  Object.keys(repeat_days).filter((day) => repeat_days[day]);

/** Returns the errors to fix before saving, in the order of the fields. */
export function formErrors(slot: BlockFrameModel) {
  const { id, type, wholeday, start_time, end_time, until_date, start_date, end_date } = slot;
  // Recurrence is only shown for new time slots, and only if it is switched on.
  const needs = needsOf(!id && slot.is_recurring ? slot.frequency_type : null);
  const isReversed = start_time && end_time && end_time < start_time;
  return {
    type: !type,
    start_time: !wholeday && !start_time,
    end_time:
      !wholeday && (!end_time || (isReversed ? 'End time should not be less than start time' : false)),
    repeat_days: needs.days && !chosenDays(slot).length && 'Please select Recurring days',
    until_date: needs.end && !until_date && "Please choose an 'Until date'",
    start_date: needs.range && !start_date,
    end_date:
      needs.range &&
      (!end_date ||
        (!isCorrectDateRange(start_date, end_date) && 'End date should not be less than start date')),
  };
}

/** For merging with changes by others: fields that belong together, and the names shown to the user. */
export const TOGETHER = [['time_from', 'time_to', 'whole_day']];
export const NAMES = { time_from: 'Time', slot_trainer_id: 'Trainer', block_description: 'Description' };

/** The request to save a time slot. With `isSeries`, also changes the later ones of its series. */
export function toRequest(slot: BlockFrameModel, isSeries: boolean): ServerRecord {
  const { id, wholeday, is_recurring, frequency_type, frequency } = slot;
  const needs = needsOf(frequency_type);
  const isFortnightly = frequency_type === Repeat.FORTNIGHT_NUM_TYPE;
  const time = (text = '') => (wholeday ? null : format('h:mm a', text, TIME_PATTERN).toLowerCase());
  return {
    mode: 'edit',
    ...(id && { id_area: id, block_id: id }),
    is_reccuring: id && is_recurring ? 1 : null,
    type: slot.type,
    slot_trainer_id: slot.slot_trainer_id ?? null,
    trainer_id: slot.trainer_id ?? null,
    block_description: slot.block_description ?? null,
    'selected-date-value': slot.date,
    ...(wholeday && { whole_day: 'on' }),
    time_from: time(slot.start_time),
    time_to: time(slot.end_time),
    repeatype_rec: isFortnightly ? Repeat.WEEKLY_NUM_TYPE : (frequency_type ?? null),
    frequency: isFortnightly ? 2 * (frequency || 1) : frequency,
    RepeatDays: needs.days ? chosenDays(slot) : [],
    until_date: (needs.end && slot.until_date) || null,
    date_from: (needs.range && slot.start_date) || null,
    date_to: (needs.range && slot.end_date) || null,
    ...(is_recurring && (!id || isSeries) && { is_recurring_options: 'on' }),
  };
}

// Trainer

/** Trainers shown in the calendar come first, in the same order. */
export function sortedByCalendar(
  trainers: readonly TrainerModel[],
  shownIds: readonly string[],
): readonly TrainerModel[] {
  const isShown = ({ id }: TrainerModel) => shownIds.includes(id);
  const positionOf = ({ id }: TrainerModel) => shownIds.indexOf(id);
  const shown = trainers.filter(isShown).sort((a, b) => positionOf(a) - positionOf(b));
  return [...shown, ...trainers.filter((trainer) => !isShown(trainer))];
}

/** A new time slot is for the trainer who creates it, unless the calendar only shows others. */
export function defaultTrainerId(
  trainers: readonly TrainerModel[],
  shownIds: readonly string[],
  creatorId: string | null | undefined,
): string {
  const ordered = sortedByCalendar(trainers, shownIds);
  const shown = ordered.filter(({ id }) => !shownIds.length || shownIds.includes(id));
  return (shown.find(({ id }) => id === creatorId) ?? shown[0] ?? ordered[0])?.id ?? '';
}

/** The page header. Until the times have loaded, it says "24 hours". */
export function timeslotHead(slot: BlockFrameModel, isKnown: boolean): EventHead {
  const { date, wholeday, start_time, end_time } = slot;
  if (wholeday) return headOf(date, ['Whole day', '24 hours']);
  if (!isKnown) return headOf(date, ['24 hours']);
  if (!start_time || !end_time) return headOf(date, []);
  const [start, end] = [minutesOf(start_time), minutesOf(end_time)];
  const minutes = Math.max(0, end - start);
  const hours = Math.floor(minutes / 60);
  const length = hours ? lengthText(hours, 'hour') : `${minutes} mins`;
  return headOf(date, [`${shortTime(start)} - ${shortTime(end)}`, length]);
}

/** Overlaps of a time slot, as markup with a line for each. */
export interface Overlap {
  readonly error?: string;
  /** Other time slots. */
  readonly cross_bloks?: string;
  /** The trainer's bookings. */
  readonly cross_events?: string;
  /** Says which later time slots weren't changed, and why. */
  readonly kept_note?: string;
}

/** Says what happens to these bookings, or "" if there are none. */
export const keptBookingsText = (bookings: string | undefined): string =>
  bookings
    ? `These bookings will stay until you cancel them or choose another trainer:${bulletList(bookings.split('<br/>'))}`
    : '';

/** The question whether to save despite overlaps, or "" if there are none. */
export function overlapQuestion({ cross_bloks, cross_events }: Overlap, isAvailable = false): string {
  if (!cross_bloks && !cross_events) return '';
  return [
    cross_bloks && `This overlaps/conflicts with existing set time windows:<br/><b>${cross_bloks}</b>`,
    !cross_bloks && `There are bookings ${isAvailable ? 'outside' : 'during'} this time.`,
    keptBookingsText(cross_events),
    'Would you like to proceed anyway?',
  ]
    .filter(Boolean)
    .join('<br/>');
}
