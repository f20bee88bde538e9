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

/** What a recurring option needs to know. */
export const needsOf = (type: string | null | undefined) => {
  const isWeekly = type === Repeat.WEEKLY_NUM_TYPE || type === Repeat.FORTNIGHT_NUM_TYPE;
  return {
    days: isWeekly,
    end: isWeekly || type === Repeat.MONTHLY_NUM_TYPE,
    range: type === Repeat.RANGE_TYPE,
  };
};

/** A whole day, without a type. `makerId` is who makes it. Nobody but the user knows until when it recurs. */
export const newWindow = (date: string, makerId: string | null): BlockFrameModel =>
  new BlockFrameModel({
    date,
    until_date: '',
    type: '',
    block_description: '',
    trainer_id: makerId,
    slot_trainer_id: '',
    wholeday: true,
    frequency_type: null,
    frequency: 1,
  });

/** A window of the calendar's, which knows whose it is but not yet all of its details. */
export function knownWindow(given: Partial<BlockFrameModel>): BlockFrameModel {
  const { AVAIL_TYPE, BLOCKED_TYPE } = BlockFrameModel;
  return new BlockFrameModel({
    ...given,
    type: given.type || (isTrue(given.is_blocked) ? BLOCKED_TYPE : AVAIL_TYPE),
    slot_trainer_id: given.slot_trainer_id ?? given.trainer_id ?? null,
  });
}

/** The calendar's windows of a month, one for each day. */
export interface Month {
  readonly avail?: readonly BlockFrameModel[];
  readonly blocked?: readonly BlockFrameModel[];
}

/** A window as the service tells of it. */
export type WindowDetails = Readonly<Record<string, unknown>>;

const LONG_DAY_PATTERN = 'dd MMMM, yyyy';

/** The details of a window that was handed over. The service knows who made it, not whose it is: that stays. */
export function withDetails(
  { id, date, slot_trainer_id }: BlockFrameModel,
  details: WindowDetails,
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

// What follows from a change

export const withWholeDay = (window: BlockFrameModel, wholeday: boolean): BlockFrameModel => ({
  ...window,
  wholeday,
  ...(!wholeday && { start_time: '09:00', end_time: '18:00' }),
});

export const withRecurring = (window: BlockFrameModel, is_recurring: boolean): BlockFrameModel => ({
  ...(is_recurring ? withFrequency(window, Repeat.WEEKLY_NUM_TYPE) : window),
  is_recurring,
});

/** By the week it begins with the week day of its date. */
export const withFrequency = (window: BlockFrameModel, frequency_type: string): BlockFrameModel => ({
  ...window,
  frequency_type,
  ...(needsOf(frequency_type).days && {
    repeat_days: { [parse(window.date).getDay() || 7]: true },
  }),
});

export const chosenDays = ({ repeat_days }: BlockFrameModel): readonly string[] =>
  Object.keys(repeat_days).filter((day) => repeat_days[day]);

/** What must be put right before it can be saved, in the order of the form. */
export function missing(window: BlockFrameModel) {
  const { id, type, wholeday, start_time, end_time, until_date, start_date, end_date } = window;
  // Only a new one shows how it recurs, while that is switched on.
  const needs = needsOf(!id && window.is_recurring ? window.frequency_type : null);
  const isReversed = start_time && end_time && end_time < start_time;
  return {
    type: !type,
    start_time: !wholeday && !start_time,
    end_time:
      !wholeday && (!end_time || (isReversed ? 'End time should not be less than start time' : false)),
    repeat_days: needs.days && !chosenDays(window).length && 'Please select Recurring days',
    until_date: needs.end && !until_date && 'Please choose the Until date',
    start_date: needs.range && !start_date,
    end_date:
      needs.range &&
      (!end_date ||
        (!isCorrectDateRange(start_date, end_date) && 'End date should not be less than start date')),
  };
}

/** For saving what others may change too: which fields of the request belong together, and what the user calls them. */
export const TOGETHER = [['time_from', 'time_to', 'whole_day']];
export const NAMES = { time_from: 'Time', slot_trainer_id: 'Trainer', block_description: 'Description' };

/** The request that stores a window; `isSeries` for the later ones too. */
export function toRequest(window: BlockFrameModel, isSeries: boolean): ServerRecord {
  const { id, wholeday, is_recurring, frequency_type, frequency } = window;
  const needs = needsOf(frequency_type);
  const isFortnightly = frequency_type === Repeat.FORTNIGHT_NUM_TYPE;
  const time = (text = '') => (wholeday ? null : format('h:mm a', text, TIME_PATTERN).toLowerCase());
  return {
    mode: 'edit',
    ...(id && { id_area: id, block_id: id }),
    is_reccuring: id && is_recurring ? 1 : null,
    type: window.type,
    slot_trainer_id: window.slot_trainer_id ?? null,
    trainer_id: window.trainer_id ?? null,
    block_description: window.block_description ?? null,
    'selected-date-value': window.date,
    ...(wholeday && { whole_day: 'on' }),
    time_from: time(window.start_time),
    time_to: time(window.end_time),
    repeatype_rec: isFortnightly ? Repeat.WEEKLY_NUM_TYPE : (frequency_type ?? null),
    frequency: isFortnightly ? 2 * (frequency || 1) : frequency,
    RepeatDays: needs.days ? chosenDays(window) : [],
    until_date: (needs.end && window.until_date) || null,
    date_from: (needs.range && window.start_date) || null,
    date_to: (needs.range && window.end_date) || null,
    ...(is_recurring && (!id || isSeries) && { is_recurring_options: 'on' }),
  };
}

// Whose it is

/** Those whose events the calendar shows come first, in its order. */
export function inShownOrder(
  trainers: readonly TrainerModel[],
  shownIds: readonly string[],
): readonly TrainerModel[] {
  const isShown = ({ id }: TrainerModel) => shownIds.includes(id);
  const placeOf = ({ id }: TrainerModel) => shownIds.indexOf(id);
  const shown = trainers.filter(isShown).sort((one, other) => placeOf(one) - placeOf(other));
  return [...shown, ...trainers.filter((trainer) => !isShown(trainer))];
}

/** A new window is its maker's, unless the calendar shows only others. */
export function defaultTrainerId(
  trainers: readonly TrainerModel[],
  shownIds: readonly string[],
  makerId: string | null | undefined,
): string {
  const ordered = inShownOrder(trainers, shownIds);
  const shown = ordered.filter(({ id }) => !shownIds.length || shownIds.includes(id));
  return (shown.find(({ id }) => id === makerId) ?? shown[0] ?? ordered[0])?.id ?? '';
}

/** What the page's header says of it; times and length only once they are known. */
export function windowHead(window: BlockFrameModel, isKnown: boolean): EventHead {
  const { date, wholeday, start_time, end_time } = window;
  if (wholeday) return headOf(date, ['Whole day', '24 hours']);
  if (!isKnown) return headOf(date, ['24 hours']);
  if (!start_time || !end_time) return headOf(date, []);
  const [start, end] = [minutesOf(start_time), minutesOf(end_time)];
  const minutes = Math.max(0, end - start);
  const hours = Math.floor(minutes / 60);
  const length = hours ? lengthText(hours, 'hour') : `${minutes} mins`;
  return headOf(date, [`${shortTime(start)} - ${shortTime(end)}`, length]);
}

/** What a window would lie over, as markup of a line each. */
export interface Overlap {
  readonly error?: string;
  /** Other windows. */
  readonly cross_bloks?: string;
  /** What the trainer has agreed to hold then. */
  readonly cross_events?: string;
}

/** Asks whether a window is stored all the same; "" when it doesn't lie over anything. */
export function overlapQuestion({ cross_bloks, cross_events }: Overlap): string {
  if (!cross_bloks && !cross_events) return '';
  // The bookings may be many: the question stands above them.
  return [
    cross_bloks && `This overlaps/conflicts with existing set time windows:<br/><b>${cross_bloks}</b>`,
    !cross_bloks && 'There are bookings in this time.',
    'Would you like to proceed anyway?',
    cross_events &&
      `These bookings stay until you cancel them, or choose another trainer:<br/><b>${cross_events}</b>`,
  ]
    .filter(Boolean)
    .join('<br/>');
}
