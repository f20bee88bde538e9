import { sub } from 'date-fns';

/** How long before the start a booking can still be cancelled. */
export interface CancelPolicy {
  readonly is_class?: unknown;
  readonly amount: number;
  /** "minutes", "hours" or "days". */
  readonly unit?: string | null;
}

export interface CancelWindow {
  readonly isClosed: boolean;
  /** Tells why, once it is closed. */
  readonly text: string;
}

const UNITS = ['minutes', 'hours', 'days'];

/** Whether something that starts then can still be cancelled. */
export function cancelWindow(start: Date, policy: CancelPolicy, now: Date | number): CancelWindow {
  const amount = policy.amount || 0;
  const unit = UNITS.find((one) => one === policy.unit) ?? 'minutes';
  const deadline = sub(start, { [unit]: amount });
  if (Number(deadline) >= Number(now)) return { isClosed: false, text: '' };
  const mode = policy.is_class ? 'class' : 'session';
  const time = `${amount} ${unit.replace(/s$/, '(s)')}`;
  return {
    isClosed: true,
    text: `Sorry, you can't cancel this ${mode} due to the ${time} cancellation policy`,
  };
}
