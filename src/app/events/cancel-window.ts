import { format, set } from 'date-fns';
import { EventConstants } from './event.constants.ts';

const { CANCEL_POLICY_TYPES: UNITS } = EventConstants;

const SECONDS = { minutes: 60, hours: 3600, days: 86_400 } as const;

/** What the deadline for cancelling depends on. */
export interface Cancellable {
  readonly is_class: unknown;
  readonly start: Date;
  /** For classes: how many "minutes", "hours" or "days" before the start. */
  readonly class_cancellation_policy?: number | null;
  readonly class_cancellation_policy_type?: string | null;
  /** How many seconds before the start the client could cancel when booking. A new policy doesn't change that. */
  readonly agreed_cancellation?: number;
}

export interface CancelWindow {
  readonly isClosed: boolean;
  /** The reason if it is closed. */
  readonly text: string;
}

/**
 * Says how long clients can cancel, for before they book or join a waiting list. "" if they can cancel until
 * the start.
 */
export function cancelNotice(
  event: Cancellable,
  now: Date | number,
  { isWaiting = false, sessionHours = 0 } = {},
): string {
  const { at, amount } = deadlineOf(event, sessionHours);
  if (!amount) return '';
  if (cancelWindow(event, now, sessionHours).isClosed)
    return `Once booked, this ${wordOf(event)} can't be cancelled.`;
  const until = whenOf(at);
  return isWaiting
    ? `You can't cancel after ${until}, even if you get the spot later.`
    : `You can cancel until ${until}.`;
}

// The non-breaking space keeps "AM" from being alone on the last line.
const whenOf = (time: Date) => format(time, 'EEEE d MMMM, h:mm\u00a0a');

const wordOf = ({ is_class }: Cancellable) => (is_class ? 'class' : 'session');

/** Whether a booking can still be cancelled. All sessions of a business have the same deadline, in hours. */
export function cancelWindow(event: Cancellable, now: Date | number, sessionHours = 0): CancelWindow {
  const { at, amount, label, isAgreed } = deadlineOf(event, sessionHours);
  if (Number(at) >= Number(now)) return { isClosed: false, text: '' };
  return {
    isClosed: true,
    text: isAgreed
      ? `Sorry, you could only cancel this ${wordOf(event)} until ${whenOf(at)}`
      : `Sorry, you can't cancel this ${wordOf(event)} due to the ${amount} ${label} cancellation policy`,
  };
}

export function deadlineOf(event: Cancellable, sessionHours: number) {
  const [amount, type] = event.is_class
    ? [event.class_cancellation_policy || 0, event.class_cancellation_policy_type]
    : [sessionHours, 'hours'];
  const { key: unit, label } = UNITS.find(({ key }) => key === type) ?? UNITS[0];
  const policy = Math.round(amount * SECONDS[unit]);
  const seconds = Math.min(policy, event.agreed_cancellation ?? policy);
  // Not `subSeconds`, which is an hour off if the phone's clocks change in between.
  const at = set(event.start, { seconds: event.start.getSeconds() - seconds });
  return { at, seconds, amount, label, isAgreed: seconds < policy };
}
