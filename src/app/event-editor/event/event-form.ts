/*
 * Defines the values that the event form edits, a blank set of them, and the conversion from a
 * saved event. `toForm` flattens the record into plain texts, numbers and lists, and replaces
 * missing values so that inputs have something to show. EventDraft converts two versions of a
 * record and compares them field by field to find what others have changed. Equal records must
 * therefore give equal forms, and fields that exist only on the page must start with the same
 * value each time.
 */
import { RepeatTypes } from '@core/constants/repeat-types';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { parseSecToMin } from '@core/records/numbers';
import { isWeekly } from '@core/records/repeat-choices';
import { isNull } from '@core/records/texts';
import { EventConstants } from '@app/events/event.constants';
import type { EventModel } from '@app/events/event.model';
import type { ServiceChoice } from '@app/events/event.service';

/** The values of the event form. Date and time are texts in the business's time zone, and never converted. */
export interface EventForm {
  readonly is_class: boolean;
  /** "yyyy-MM-dd" and "HH:mm". */
  readonly date: string;
  readonly time: string;
  /**
   * Length in minutes, converted from the record's duration in seconds. The page header counts
   * null as 0.
   */
  readonly durationM: number | null;
  /**
   * Ids without duplicates. In the draft's stored form these are the clients already booked; in
   * the edited form, those the user wants.
   */
  readonly clientSelected: readonly string[];
  readonly trainer_id: string | null;
  readonly category_id: string | null;
  readonly location_id: string | null;
  /** The template used, or "". */
  readonly class_type_id: string;
  readonly session_type_id: string;

  /** A class's name. */
  readonly description: string;
  /**
   * Holds the longer text of a class, but the only description of a session. A session saved with
   * the description "Stretching" has it here, and `description` is empty.
   */
  readonly big_description: string;
  readonly cost: number | null;
  readonly class_rate: number | null;
  /** -1 for unlimited. */
  readonly class_max_number: number | null;
  /**
   * The number means nothing without the unit in `class_cancellation_policy_type`, so the draft
   * merges both as one value.
   */
  readonly class_cancellation_policy: number | null;
  readonly class_cancellation_policy_type: string;
  readonly class_enable_booking: boolean;
  /**
   * Merged together with the two id lists below, so that one person's kind of restriction never
   * ends up with another's packages or memberships.
   */
  readonly restrict_booking_opts: string | null;
  readonly restrict_booking_package_ids: readonly string[];
  readonly restrict_booking_membership_ids: readonly string[];
  /** A class template was chosen, so its booking restrictions apply. */
  readonly isClassTemplateChanges: boolean;

  /**
   * When this is off, EventCredits keeps only the empty choices in `clientsSpecify`, which give
   * credits back. When it is on, newly added clients need a credit.
   */
  readonly use_subscription: boolean;
  /** The package or membership to deduct from, by client id. */
  readonly clientsSpecify: Readonly<Record<string, ServiceChoice>>;

  readonly notify_clients: boolean;
  readonly notify_clients_sms: boolean;
  /** Whether to notify a client by email or SMS, by client id. */
  readonly mailed: Readonly<Record<string, boolean>>;
  readonly texted: Readonly<Record<string, boolean>>;

  readonly workout_plan: string;
  readonly notes: string;
  readonly reconcile_private_notes: string;

  readonly isRecurring: boolean;
  readonly repeat_type: string;
  /** Weekdays, from "1" for Monday to "7" for Sunday. */
  readonly repeatDays: readonly string[];
  /** The day of the month, or the weekdays: "1,3". For a new monthly event, "" is the event's own day. */
  readonly repeat_on: string;
  /** The last day. Null for no end, undefined until chosen. */
  readonly repeat_end: string | null | undefined;
  /**
   * A missing frequency or 0 in the record becomes 1.
   */
  readonly frequency: number | null;
  /** The schedule has changed, so the later events are created again. */
  readonly isEditRecurringSchedule: boolean;
}

/**
 * Both units are taken by their position in the list, so reordering CANCEL_POLICY_TYPES would swap
 * them. A blank form starts with hours, but a saved event without a unit is read as minutes.
 */
const HOURS = EventConstants.CANCEL_POLICY_TYPES[1].key;
const MINUTES = EventConstants.CANCEL_POLICY_TYPES[0].key;

/**
 * Shared by everything that starts from a blank form, so copy it with a spread instead of changing
 * it. `repeat_end` is undefined here, as nothing has been chosen yet, whereas a saved event
 * without an end gets null.
 */
export const EMPTY_FORM: EventForm = {
  is_class: false,
  date: '',
  time: '',
  durationM: 0,
  clientSelected: [],
  trainer_id: null,
  category_id: null,
  location_id: null,
  class_type_id: '',
  session_type_id: '',
  description: '',
  big_description: '',
  cost: 0,
  class_rate: 0,
  class_max_number: 0,
  class_cancellation_policy: 0,
  class_cancellation_policy_type: HOURS,
  class_enable_booking: false,
  restrict_booking_opts: null,
  restrict_booking_package_ids: [],
  restrict_booking_membership_ids: [],
  isClassTemplateChanges: false,
  use_subscription: false,
  clientsSpecify: {},
  notify_clients: false,
  notify_clients_sms: false,
  mailed: {},
  texted: {},
  workout_plan: '',
  notes: '',
  reconcile_private_notes: '',
  isRecurring: false,
  repeat_type: RepeatTypes.WEEKLY_TYPE,
  repeatDays: [],
  repeat_on: '',
  repeat_end: undefined,
  frequency: 1,
  isEditRecurringSchedule: false,
};

/** "4" for "2026-07-04". */
export const monthDayOf = (date: string): string => String(Number(date.slice(8)));

/**
 * "2,4" becomes "2" and "4". Other types of repetition give no weekdays, as `repeat_on` can then
 * be a day of the month. The filter is needed because splitting an empty text gives one empty
 * entry.
 */
const daysOf = ({ repeat_type, repeat_on }: EventModel): readonly string[] =>
  isWeekly(repeat_type) ? (repeat_on ?? '').split(',').filter(Boolean) : [];

/**
 * A client with several bookings counts once, at the first position: 3, 1, 3 gives 3, 1.
 */
export const clientIdsOf = ({ event_clients }: EventModel): readonly string[] => [
  ...new Set(event_clients.map(({ client_id }) => client_id)),
];

export function toForm(event: EventModel): EventForm {
  // The cast admits that a new event can lack both values, although the model's type doesn't say
  // so.
  const { date = '', description } = event as Partial<EventModel>;
  const text = description ?? '';
  // "2026-06-10 09:00:00" is cut into "2026-06-10" and "09:00" without creating a Date, which
  // could shift it to the phone's time zone. Where `||` is used instead of `??`, an empty text or
  // 0 also gets the fallback.
  return {
    is_class: event.is_class,
    date: date.slice(0, 10),
    time: date.slice(11, 16),
    durationM: parseSecToMin(event.duration),
    clientSelected: clientIdsOf(event),
    trainer_id: isNull(event.trainer_id)
      ? TrainerConstants.NO_ASSIGNED_TRAINER.id
      : (event.trainer_id ?? null),
    category_id: event.category_id ?? null,
    location_id: event.location_id ?? null,
    class_type_id: event.class_type_id ?? '',
    session_type_id: event.session_type_id ?? '',
    description: event.is_class ? text : '',
    big_description: event.is_class ? (event.big_description ?? '') : text,
    cost: event.cost,
    class_rate: event.class_rate,
    class_max_number: event.class_max_number,
    class_cancellation_policy: event.class_cancellation_policy,
    class_cancellation_policy_type: event.class_cancellation_policy_type || MINUTES,
    class_enable_booking: Boolean(event.class_enable_booking),
    restrict_booking_opts: event.restrict_booking_opts ?? null,
    restrict_booking_package_ids: event.restrict_booking_package_ids ?? [],
    restrict_booking_membership_ids: event.restrict_booking_membership_ids ?? [],
    isClassTemplateChanges: false,
    use_subscription: event.use_subscription,
    clientsSpecify: {},
    notify_clients: event.notify_clients,
    notify_clients_sms: event.notify_clients_sms,
    mailed: {},
    texted: {},
    workout_plan: event.workout_plan ?? '',
    notes: event.notes ?? '',
    reconcile_private_notes: event.reconcile_private_notes ?? '',
    isRecurring: Boolean(event.repeat_type),
    repeat_type: event.repeat_type ?? '',
    repeatDays: daysOf(event),
    repeat_on: event.repeat_on ?? '',
    repeat_end: event.repeat_end || null,
    frequency: event.frequency || 1,
    isEditRecurringSchedule: false,
  };
}
