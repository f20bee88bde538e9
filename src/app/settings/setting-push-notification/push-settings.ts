/*
 * Turns loosely typed stored settings into a form value, and that value back into a request.
 */
import { toBoolean } from '@core/records/base-model-helpers';
import { readWhole } from '@core/records/numbers';

const MINUTES = 10;

export interface PushSettings {
  readonly allow_push_notify: boolean;
  /** In minutes. */
  readonly time_before_event: number | null;
}

export function readPushSettings(stored: {
  readonly allow_push_notify?: unknown;
  readonly time_before_event?: unknown;
}): PushSettings {
  const isOn = toBoolean(stored.allow_push_notify);
  // With reminders off, the stored time is passed over: '0' with '30' gives 10. So does a stored
  // 0, because || treats it like a missing time.
  return {
    allow_push_notify: isOn,
    time_before_event: (isOn && readWhole(stored.time_before_event)) || MINUTES,
  };
}

/** While reminders are off, the stored time is kept. */
export const toPushRequest = ({ allow_push_notify, time_before_event }: PushSettings): object => ({
  allow_push_notify,
  ...(allow_push_notify && { time_before_event: readWhole(time_before_event) }),
});
