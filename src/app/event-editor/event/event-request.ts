/*
 * Checks the event form and turns it into the flat record that the service receives. `formErrors`
 * is for the time before a save, and `toRequest` then builds the record from small groups of
 * fields for a class or session, the schedule and its weekdays. Both use `hasSchedule`, so the end
 * and weekdays are checked in the same cases in which `scheduleIn` sends them. Groups that don't
 * apply are left out rather than sent empty. Nothing here changes the form, so a request can be
 * built again after each question.
 */
import { RepeatTypes } from '@core/constants/repeat-types';
import type { ServerRecord } from '@core/data/reply';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { isTrue, isUnlimited, toBit } from '@core/records/numbers';
import { isWeekly } from '@core/records/repeat-choices';
import { isNull } from '@core/records/texts';
import type { BookingRestrictions } from '@app/events/booking-restrictions';
import { eventWords } from '@app/events/event.model';
import { type EventForm, monthDayOf } from './event-form';

/** What to save: a new event, an existing one, or with `isSeries` also the later ones of its series. */
export interface SaveKind {
  /**
   * Decides between new and existing: without it, no `eid` is sent and `requestId` may be.
   */
  readonly id?: string | undefined;
  /**
   * Has no effect on a new event, whose whole schedule is sent anyway.
   */
  readonly isSeries: boolean;
  /** The client's session request, if the new session is a reply to one. */
  readonly requestId?: string | undefined;
}

/**
 * For a recurring event with ID 7, this is true only if `isSeries` is set. Saving that event alone
 * must not touch the schedule.
 */
const hasSchedule = ({ isRecurring }: EventForm, { id, isSeries }: SaveKind) =>
  isRecurring && (!id || isSeries);

/** Today counts as past. */
const isPast = (day: string | null | undefined) => Boolean(day && day <= toDay(now()));

/** Returns the errors to fix before saving, in the order of the fields. */
export function formErrors(
  form: EventForm,
  kind: SaveKind,
  bookedIds: readonly string[] = [],
  isCancelled = false,
) {
  const isRepeated = hasSchedule(form, kind);
  const { is_class, repeat_end, class_max_number: spots, clientSelected } = form;
  // Without `bookedIds`, every selected client counts as added. Removing clients never does.
  const isAdding = clientSelected.some((id) => !bookedIds.includes(id));
  // An overbooked class can be saved as long as no client is added.
  const isOverfull = isAdding && !isUnlimited(spots) && clientSelected.length > Number(spots);
  // A falsy value means that the field is fine. For `repeat_end`, `undefined` is a missing choice,
  // but `null` means no end and passes both checks of the end. Unlimited spots are -1, which
  // counts as filled in, whereas 0 or nothing asks for a number.
  return {
    date: !form.date && 'Please choose a date',
    time: !form.time && 'Please choose a time',
    durationM: !form.durationM && 'Please enter a duration.',
    clients:
      isCancelled &&
      isAdding &&
      `This ${eventWords(is_class).mode} has been cancelled. Nobody can be added to it.`,
    description: is_class && !form.description.trim() && 'Please enter class name field',
    class_max_number:
      is_class &&
      (form.class_max_number
        ? isOverfull && 'This class is full.'
        : 'Please select how many spaces are available'),
    repeat_end: isRepeated && repeat_end === undefined && 'Select a recurring end date',
    past_end: isRepeated && isPast(repeat_end) && "Please enter 'Repeat Until' date in the future",
    repeat_days:
      isRepeated &&
      isWeekly(form.repeat_type) &&
      form.repeatDays.length === 0 &&
      "Please select 'Repeat On' recurring options",
  };
}

/** The request to save an event. `template` has the booking restrictions of a template that was just chosen. */
export function toRequest(
  form: EventForm,
  stored: EventForm,
  kind: SaveKind,
  template: BookingRestrictions | null = null,
): ServerRecord {
  const { id, requestId } = kind;
  // Starts from the selected clients, so ticks left over from removed ones are ignored. With 3 and
  // 1 selected and 1, 2 and 3 ticked, the result is 3, 1.
  const notified = (isOn: boolean, ticks: EventForm['mailed']) =>
    isOn ? form.clientSelected.filter((client) => ticks[client]) : [];
  // The order of the spreads matters, as later ones overwrite earlier ones. `weeksIn` must follow
  // `scheduleIn`, because it replaces `repeat_type`, `frequency` and `repeat_on` for a new
  // fortnightly series. Spreading a falsy condition adds no field.
  return {
    date: form.date,
    time: form.time,
    category_id: form.category_id,
    location_id: form.location_id,
    duration_hours: 0,
    duration_mins: form.durationM,
    use_subscription: form.use_subscription,
    notify_clients: form.notify_clients,
    notify_clients_ids: notified(form.notify_clients, form.mailed),
    notify_clients_sms: form.notify_clients_sms,
    notify_sms_clients_ids: notified(form.notify_clients_sms, form.texted),
    workout_plan: form.workout_plan,
    notes: form.notes,
    reconcile_private_notes: form.reconcile_private_notes,
    ...(form.is_class ? classIn(form, stored, template) : sessionIn(form)),
    trainer_id: isNull(form.trainer_id) ? null : form.trainer_id,
    // The clients known here, so that the service keeps bookings and cancellations made since.
    ...(id && { eid: id, clients_seen: stored.clientSelected }),
    clients: form.clientSelected,
    ...(!id && requestId && { session_request_id: requestId }),
    ...(hasSchedule(form, kind) && scheduleIn(form)),
    ...(id && kind.isSeries && { editmode: 'all' }),
    ...(id && form.isEditRecurringSchedule && newScheduleIn(form, stored)),
    ...(form.isRecurring && isWeekly(form.repeat_type) && weeksIn(form, kind)),
  };
}

/**
 * A session has no name of its own, so its long description is sent as `description`, and whatever
 * the form has in `description` is ignored.
 */
const sessionIn = (form: EventForm) => ({
  description: form.big_description,
  big_description: null,
  cost: form.cost,
  ...(form.session_type_id && { session_type_id: form.session_type_id }),
});

const classIn = (form: EventForm, stored: EventForm, template: BookingRestrictions | null) => ({
  description: form.description,
  big_description: form.big_description,
  class_rate: form.class_rate,
  class_max_number: form.class_max_number,
  class_cancellation_policy: form.class_cancellation_policy,
  class_cancellation_policy_type: form.class_cancellation_policy_type,
  is_class: true,
  ...(form.class_type_id && { class_type_id: form.class_type_id }),
  class_enable_booking: toBit(form.class_enable_booking),
  ...restrictionsIn(form, stored, template),
});

/**
 * A template replaces the form's restrictions completely, including lists in which nothing is
 * checked. `undefined` leaves a field out, while an empty array is truthy and is sent.
 */
function restrictionsIn(
  form: EventForm,
  stored: EventForm,
  template: BookingRestrictions | null,
): ServerRecord {
  const allowed = (services: BookingRestrictions['packages'] | undefined) =>
    services?.filter(({ checked }) => isTrue(checked)).map(({ id }) => id);
  const option = template ? template.restrict_booking_opts : form.restrict_booking_opts;
  // Only send an empty list if that removes something.
  const ownIds = (name: 'restrict_booking_package_ids' | 'restrict_booking_membership_ids') =>
    form[name].length || stored[name].length ? form[name] : undefined;
  // If package 5 was stored and the form has none, [] is sent to remove it. If neither has any,
  // the field is left out.
  const packages = template ? allowed(template.packages) : ownIds('restrict_booking_package_ids');
  const memberships = template ? allowed(template.memberships) : ownIds('restrict_booking_membership_ids');
  // A free class can't require payment.
  const isFree = option === 'payment_only' && !Number(form.class_rate);
  // A `class_rate` of null or 0 turns "payment_only" into "Default". This also applies to an
  // option that comes from the template, since the price is still the form's.
  return {
    ...(option && { restrict_booking_opts: isFree ? 'Default' : option }),
    ...(packages && { restrict_booking_package_ids: packages }),
    ...(memberships && { restrict_booking_membership_ids: memberships }),
  };
}

/**
 * Sorts by number, as text would put 10 before 2. `map` makes a new array, so sorting doesn't
 * reorder the form's own days.
 */
const numbersOf = (days: readonly string[]) => days.map(Number).sort((a, b) => a - b);

/**
 * A `repeat_end` of null becomes `repeat_unlimited`. A monthly series without a chosen day takes
 * the one of its date, e.g. 4 for 2026-07-04.
 */
const scheduleIn = ({ date, repeat_type, repeat_end, repeat_on, repeatDays, frequency }: EventForm) => ({
  repeat_type,
  ...(repeat_end === null ? { repeat_unlimited: 1 } : { repeat_end }),
  repeat_on: repeat_type === RepeatTypes.MONTHLY_TYPE ? repeat_on || monthDayOf(date) : repeat_on,
  repeat_days: numbersOf(repeatDays),
  frequency,
});

/** The later events are created again, except those on weekdays that are kept. */
function newScheduleIn({ repeat_type, repeatDays }: EventForm, stored: EventForm): ServerRecord {
  const editing = { allow_recurring_editing: 1 };
  if (!isWeekly(repeat_type)) return editing;
  const repeat_days = numbersOf(repeatDays);
  // The stored schedule has no weekdays to keep or remove, so all chosen ones are new. After a
  // monthly series, choosing 2 sends [2].
  if (!isWeekly(stored.repeat_type))
    return { ...editing, repeat_days, weekly_recurring_new_events: repeat_days };
  // With 1 and 3 stored and 3 and 5 chosen, 3 is kept, 1 is deleted and 5 is new. The kept days
  // are sent as an object, { 3: 3 }, the other two lists as text.
  const kept = stored.repeatDays.filter((day) => repeatDays.includes(day));
  return {
    ...editing,
    repeat_days,
    weekly_recurring_editable_days: Object.fromEntries(kept.map((day) => [day, Number(day)])),
    weekly_recurring_deleted: stored.repeatDays.filter((day) => !repeatDays.includes(day)),
    weekly_recurring_new_events: repeatDays.filter((day) => !stored.repeatDays.includes(day)),
    weekly_recurring_editable_mode: 1,
  };
}

function weeksIn(
  { repeat_type, repeat_end, repeatDays }: EventForm,
  { id, isSeries }: SaveKind,
): ServerRecord {
  // An existing series gets its end as `end_date`, and only if later events are saved too. Without
  // an end, the field is left out.
  if (id)
    return { ...(isSeries && repeat_end && { end_date: repeat_end }), allow_add_recurring_events_to_end: 1 };
  // A new fortnightly series is sent as a weekly one with a frequency of 2. The weekdays 4 and 1
  // become "1,4" in `repeat_on`, in addition to the list in `repeat_days`.
  return {
    ...(repeat_type === RepeatTypes.FORTNIGHTLY_TYPE && {
      repeat_type: RepeatTypes.WEEKLY_TYPE,
      frequency: 2,
    }),
    repeat_on: numbersOf(repeatDays).join(','),
  };
}
