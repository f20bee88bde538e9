import { isBefore } from '@core/records/days';

/** A day on which a pause can begin or end: that of a payment period, or today. */
export interface PauseDay {
  readonly id: string;
  readonly title: string;
  readonly day: Date;
}

/** The ids of the days between which it lasts. */
export interface PauseRange {
  readonly pauseFrom: string;
  readonly pauseTo: string;
}

/** The days that can be chosen, and those that are at first. */
export interface PauseChoices extends PauseRange {
  readonly from: readonly PauseDay[];
  readonly to: readonly PauseDay[];
  /** They are those of a pause that is set, which is to be changed. */
  readonly isSet: boolean;
}

/** What the form begins with: a pause that has an end keeps it unless somebody takes it away. */
export const rangeOf = (choices: PauseChoices | undefined): PauseRange | null =>
  choices?.isSet ? { pauseFrom: choices.pauseFrom, pauseTo: choices.pauseTo } : null;

export const TODAY: PauseDay = { id: 'today', title: 'Today', day: new Date(0) };
export const PAUSE_DATE_FORMAT = 'dd MMMM, yyyy';
export const PAUSE_BACKWARDS_MESSAGE = 'Pause to date must be greater than pause from date';

/** Whether a pause would end before it begins. One that begins today can't. */
export function isPauseBackwards({ from, to }: PauseChoices, { pauseFrom, pauseTo }: PauseRange): boolean {
  const [first, last] = [from.find(({ id }) => id === pauseFrom), to.find(({ id }) => id === pauseTo)];
  return Boolean(first && last && isBefore(last.day, first.day));
}
