import type { ClientSettingsModel } from '@core/people/client-settings.model';
import { now } from '@core/records/clock';
import { clockText, format, toDay } from '@core/records/days';
import { costOfMinutes } from '@core/records/money';
import { isTrue } from '@core/records/numbers';

/** The session that a client is booking. */
export interface SessionBookingModel {
  /** "yyyy-MM-dd" */
  readonly date: string;
  /** The start, in the format of the available times: "09:00AM"; empty until one is chosen. */
  readonly time: string;
  /** In minutes; null while the field is empty. */
  readonly duration: number | null;
  readonly trainer_id: string;
  readonly location_id: string;
  readonly session_type_id?: string;
  readonly name?: string;
  readonly cost: number;
  /** The client's message to the trainer. */
  readonly description: string;
}

/** A time of the day at which the business offers sessions. */
export interface TimeSlot {
  /** "9:00 AM" */
  readonly timeslot: string;
  /** "09:00AM" */
  readonly to_between_label: string;
  /** In seconds; 0 for any length. */
  readonly max_duration: number;
  readonly is_show: unknown;
}

export interface DaySlot {
  readonly time: string;
  /** "09:00", and "AM" beside it. */
  readonly label: readonly [hour: string, half: string];
  readonly max_duration: number;
  readonly isOffered: boolean;
  /** The client's own booking at this time. */
  readonly booked: OwnSession | null;
}

export interface OwnSession {
  readonly name: string;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly date: string;
  readonly trainer_id: string;
  /** Just paid for, so the service may still offer its time. */
  readonly isNew?: true;
}

// Times are in the business's time zone, so they are never converted to a moment on the phone.

/** Minutes since midnight of "09:30AM" or "9:30 AM". */
function minutesOf(time: string): number {
  const [, hours, minutes, half = ''] = /^(\d+):(\d+) ?([ap])m$/i.exec(time) ?? [];
  return ((Number(hours) % 12) + (half.toLowerCase() === 'p' ? 12 : 0)) * 60 + Number(minutes);
}

/** "14:30" */
export function clockTime(time: string): string {
  const minutes = minutesOf(time);
  return [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0')).join(':');
}

/** "9:00 am - 10:00 am, Thu, 12th March" */
export function momentText({ date, time, duration }: SessionBookingModel): string {
  if (!time) return '';
  const start = minutesOf(time);
  return `${clockText(start)} - ${clockText(start + (duration ?? 0))}, ${format('EEE, do MMMM', date)}`;
}

/** The cost of a session without a template. */
export function sessionCost(
  minutes: number | null,
  settings: Pick<ClientSettingsModel, 'hourly_session_rate' | 'fixed_cost_by_session'>,
): number {
  const rate = settings.hourly_session_rate || 0;
  return costOfMinutes(isTrue(settings.fixed_cost_by_session) ? 60 : (minutes ?? 0), rate);
}

/** The times of a day, with the client's own bookings. */
export function daySlots(slots: readonly TimeSlot[], own: readonly OwnSession[]): readonly DaySlot[] {
  return slots.map(({ timeslot, to_between_label: time, max_duration, is_show }) => {
    const start = clockTime(timeslot);
    const booked = own.find(({ date }) => date.slice(11, 16) === start) ?? null;
    return {
      time,
      label: [time.slice(0, 5), time.slice(5)],
      max_duration: Number(max_duration),
      isOffered: isTrue(is_show) && !booked?.isNew,
      booked,
    };
  });
}

/**
 * Whether the session fits in before the next one. The day may be over if the page was left open overnight.
 */
export const canStart = (
  { max_duration }: DaySlot,
  { date, duration }: Pick<SessionBookingModel, 'date' | 'duration'>,
): boolean => date >= toDay(now()) && (max_duration <= 0 || max_duration >= (duration ?? 0) * 60);

/** The missing details, by field. The time has no field of its own. */
export function missing(
  session: SessionBookingModel,
  { choosesLocation, slots }: { readonly choosesLocation: boolean; readonly slots: readonly DaySlot[] },
) {
  const { trainer_id, location_id, duration, time } = session;
  const slot = slots.find((one) => one.time === time);
  const isFree = slot?.isOffered && canStart(slot, session);
  return {
    trainer_id: !trainer_id && 'Please choose a trainer',
    location_id: choosesLocation && !location_id && 'Please choose a location',
    duration: !(duration && duration > 0) && 'Duration must be greater than 0',
    time: !isFree && 'Please choose a time slot',
  };
}
