import { format, sub } from 'date-fns';
import { EventConstants } from './event.constants.ts';

const { CANCEL_POLICY_TYPES: UNITS } = EventConstants;

/** What decides until when a booking can be cancelled. */
export interface Cancellable {
  readonly is_class: unknown;
  readonly start: Date;
  /** Of a class: how many "minutes", "hours" or "days" before the start. */
  readonly class_cancellation_policy?: number | null;
  readonly class_cancellation_policy_type?: string | null;
}

export interface CancelWindow {
  readonly isClosed: boolean;
  /** Tells why, once it is closed. */
  readonly text: string;
}

/**
 * What clients have to know before they book, or wait for a spot in a class: until when they can still cancel. "" where that
 * is until the start.
 */
export function cancelNotice(
  event: Cancellable,
  now: Date | number,
  { isWaiting = false, sessionHours = 0 } = {},
): string {
  const { at, amount } = deadlineOf(event, sessionHours);
  if (!amount) return '';
  if (cancelWindow(event, now, sessionHours).isClosed)
    return `Once it is booked, this ${wordOf(event)} can't be cancelled any more.`;
  // The last line is never "AM." alone.
  const until = format(at, 'EEEE d MMMM, h:mm\u00a0a');
  return isWaiting
    ? `You can't cancel after ${until}, even if you get the spot later.`
    : `You can cancel until ${until}.`;
}

const wordOf = ({ is_class }: Cancellable) => (is_class ? 'class' : 'session');

/** Whether a booking can still be cancelled. For sessions the business has one deadline, in hours. */
export function cancelWindow(event: Cancellable, now: Date | number, sessionHours = 0): CancelWindow {
  const { at, amount, label } = deadlineOf(event, sessionHours);
  if (Number(at) >= Number(now)) return { isClosed: false, text: '' };
  return {
    isClosed: true,
    text: `Sorry, you can't cancel this ${wordOf(event)} due to the ${amount} ${label} cancellation policy`,
  };
}

function deadlineOf(event: Cancellable, sessionHours: number) {
  const [amount, type] = event.is_class
    ? [event.class_cancellation_policy || 0, event.class_cancellation_policy_type]
    : [sessionHours, 'hours'];
  const { key: unit, label } = UNITS.find(({ key }) => key === type) ?? UNITS[0];
  return { at: sub(event.start, { [unit]: amount }), amount, label };
}
