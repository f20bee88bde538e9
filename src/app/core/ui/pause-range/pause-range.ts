import { isBefore } from '@core/records/days';

/** A date on which a pause can start or end: the first or last day of a payment period, or today. */
export interface PauseDay {
  readonly id: string;
  readonly title: string;
  readonly day: Date;
}

/** The ids of the first and last day. */
export interface PauseRange {
  readonly pauseFrom: string;
  readonly pauseTo: string;
}

/** The dates to choose from, and the initial choice. */
export interface PauseChoices extends PauseRange {
  readonly from: readonly PauseDay[];
  readonly to: readonly PauseDay[];
  /** Whether the payment is already paused. The initial choice is then that pause. */
  readonly isSet: boolean;
}

/** The initial value of the form. An existing pause keeps its dates unless the user removes them. */
export const initialRange = (choices: PauseChoices | undefined): PauseRange | null =>
  choices?.isSet ? { pauseFrom: choices.pauseFrom, pauseTo: choices.pauseTo } : null;

export const TODAY: PauseDay = { id: 'today', title: 'Today', day: new Date(0) };
export const PAUSE_DATE_FORMAT = 'dd MMMM, yyyy';
export const PAUSE_BACKWARDS_MESSAGE = 'Pause to date must be greater than pause from date';

/** Whether a pause would end before it starts. A pause that starts today never does. */
export function isPauseBackwards({ from, to }: PauseChoices, { pauseFrom, pauseTo }: PauseRange): boolean {
  const [first, last] = [from.find(({ id }) => id === pauseFrom), to.find(({ id }) => id === pauseTo)];
  return Boolean(first && last && isBefore(last.day, first.day));
}
