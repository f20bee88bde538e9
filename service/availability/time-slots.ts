/*
 * Answers the calendar's requests about trainers' time slots: it lists those of a month, and
 * reads, saves or removes a single one. Actions on a stored slot fetch it through one function
 * that also checks the user's rights to it. Saving turns the request into values and a recurrence,
 * has a plan made from them, and stores that plan only after the overlap check. Slots outside the
 * user's calendar are left out of the month, whereas an action on a slot that the user may not
 * edit is refused.
 */
import { format } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { weekdayOf } from '../../src/app/core/records/plain-days.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { dateOf, isDay, timeIn } from '../core/dates.ts';
import { byMode } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { countOf, flag, idOf, idsOf, omit, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { ofTrainers } from '../events/event-record.ts';
import { calendarOf, mayEdit } from '../events/event-rights.ts';
import { bookingNames, overlapOf, sessionsWithoutHours } from './time-slot-overlaps.ts';
import { clock, DAY, secondsAt, timeSlots } from './time-slot-record.ts';
import type { Recurrence, SlotValues, TimeSlot } from './time-slot-record.ts';
import { continueTimeSlots, laterAlike, planChange, planNewSlots, removeSlots } from './time-slot-series.ts';

/** The most sessions that the question before removing a time slot lists. */
const SHOWN = 5;

/**
 * The recurrence itself stays out of the list. Only whether there is one and its frequency are
 * sent, with 1 for a slot that doesn't repeat.
 */
const written = (slot: Stored<TimeSlot>) => ({
  ...omit(slot, 'created_by', 'series', 'recurrence'),
  format_from: clock(slot.seconds_from, 'h:mm aaa'),
  format_to: clock(slot.seconds_to, 'h:mm aaa'),
  block_avail_color: '',
  block_blocked_color: '',
  block_blocked_opacity: 0,
  is_recurring: slot.recurrence ? 1 : 0,
  week_day: weekdayOf(slot.date),
  frequency: slot.recurrence?.frequency ?? 1,
});

function month(request: Fields, context: Context): object {
  const isIn = calendarOf(context);
  const isOf = ofTrainers(idsOf(request['filter_trainers_ids']));
  // Dates begin with the year and month, so '2026-03-01' is cut to '2026-03', which matches each
  // day of March. An empty text would match every month.
  const first = text(request['load_month']).slice(0, 7);
  const found = timeSlots(context)
    .where((slot) => slot.date.startsWith(first) && isIn(slot) && isOf(slot))
    .map(written);
  return {
    avail: found.filter(({ is_blocked }) => !is_blocked),
    blocked: found.filter(({ is_blocked }) => is_blocked),
  };
}

function requestedSlot(context: Context, id: unknown): Stored<TimeSlot> {
  const slot = timeSlots(context).get(id);
  if (!mayEdit(context, slot)) throw refuse(NOT_ALLOWED);
  return slot;
}

function details(request: Fields, context: Context): object {
  const slot = requestedSlot(context, request['block_id']);
  const { recurrence } = slot;
  const long = (day: string | null | undefined) => (day ? format(dateOf(day), 'dd MMMM, yyyy') : '');
  // The keys are taken modulo 7, so a key of 7 is sent as repeat_days0 while 1 to 6 keep their
  // number. The recurrence is searched for the key as it was before that step.
  const days = RepeatTypes.WEEK_COLS;
  const sessionsWithout = (slots: readonly Stored<TimeSlot>[]) =>
    bookingNames(context, sessionsWithoutHours(context, slots), SHOWN);
  return {
    result: {
      // For the question before this time slot is removed, alone or with the later ones.
      cross_events: sessionsWithout([slot]),
      all_cross_events: sessionsWithout([slot, ...laterAlike(context, slot)]),
      block_type: slot.is_blocked,
      create_slot_trainer: slot.created_by,
      whole_day: slot.wholeday,
      time_from: clock(slot.seconds_from, 'hh:mm aaa'),
      time_to: clock(slot.seconds_to, 'hh:mm aaa'),
      block_description: slot.block_description,
      is_recurring: recurrence ? 1 : 0,
      recurring_type: recurrence?.type ?? null,
      frequency: recurrence?.frequency ?? 1,
      until_date: long(recurrence?.until),
      range_date_from: long(recurrence?.from),
      range_date_to: long(recurrence?.to),
      ...Object.fromEntries(
        Object.keys(days).map((day) => [
          `repeat_days${Number(day) % 7}`,
          recurrence?.days.includes(day) ? 1 : 0,
        ]),
      ),
    },
  };
}

/** The values of a time slot that don't depend on its day. */
function valuesIn(request: Fields, context: Context): SlotValues {
  const wholeday = flag(request['whole_day']);
  const [from, to] = ['time_from', 'time_to'].map((name) => timeIn(request[name]));
  if (!['avail', 'blocked'].includes(text(request['type']))) throw refuse('Please choose a type.');
  if (!wholeday && (!from || !to)) throw refuse('Please choose a time');
  // The times are compared before they become seconds, so timeIn has to give a form that sorts by
  // time. Equal times are accepted. Whole days skip this, as they run from 0 to DAY whatever times
  // were sent.
  if (!wholeday && from && to && to < from) throw refuse('End time should not be less than start time');
  const trainer_id = idOf(request['slot_trainer_id']);
  if (trainer_id) context.trainers.get(trainer_id);
  // requestedSlot checks the trainer that a slot has so far, and this checks the one it will have.
  // Giving a slot to another trainer therefore needs rights for both.
  if (!mayEdit(context, { trainer_id })) throw refuse(NOT_ALLOWED);
  return {
    is_blocked: request['type'] === 'blocked' ? 1 : 0,
    wholeday,
    seconds_from: wholeday ? 0 : secondsAt(from ?? ''),
    seconds_to: wholeday ? DAY : secondsAt(to ?? ''),
    block_description: text(request['block_description']),
    trainer_id,
    created_by: idOf(request['trainer_id']) ?? context.trainerId,
  };
}

/**
 * Returns null for a slot that doesn't repeat. Only new slots use the result: for a change, save
 * passes on just whether the option is set.
 */
function recurrenceIn(request: Fields): Recurrence | null {
  if (!flag(request['is_recurring_options'])) return null;
  const dayIn = (name: string) => (isDay(request[name]) ? request[name] : null);
  // A frequency of 0 or less is raised to 1. Dates that aren't valid days become null instead of
  // being refused.
  return {
    type: text(request['repeatype_rec']),
    frequency: Math.max(1, countOf(request['frequency'], 1)),
    days: idsOf(request['RepeatDays']),
    until: dayIn('until_date'),
    from: dayIn('date_from'),
    to: dayIn('date_to'),
  };
}

function save(request: Fields, context: Context): object {
  const id = idOf(request['id_area'] ?? request['block_id']);
  const before = id ? requestedSlot(context, id) : undefined;
  const values = valuesIn(request, context);
  const day = request['selected-date-value'];
  if (!before && !isDay(day)) throw refuse('Please choose a date');
  const plan = before
    ? planChange(context, before, values, flag(request['is_recurring_options']) === 1)
    : planNewSlots(context, values, recurrenceIn(request), String(day));
  // An overlap is returned as a successful answer, but nothing has been stored by then. Sending
  // the same request with force_add skips the check and stores the plan.
  const overlap = flag(request['force_add']) ? null : overlapOf(context, plan.slots, plan.replaced);
  if (overlap) return { success: true, result: overlap };
  plan.store();
  return { success: true, result: plan.note };
}

function remove(request: Fields, context: Context): object {
  const kept = removeSlots(context, requestedSlot(context, request['id']), flag(request['recurr']) === 1);
  return { success: true, ...kept };
}

/** Rights depend on whose time slot it is, so each action checks them itself. */
const forEach = (run: typeof details | typeof remove) => ({ needs: [], run });

export const timeSlotArea: Area = {
  codes: {
    calendar_blocked_frames: { needs: [], get: month },
    calendar_timeslot: {
      needs: [],
      set: byMode({ get_details: forEach(details), edit: forEach(save), delete: forEach(remove) }),
    },
  },
  daily: continueTimeSlots,
};
