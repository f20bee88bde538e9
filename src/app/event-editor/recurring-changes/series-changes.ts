/** What a save would do to the clients of the later events of a series. */
export interface SeriesChanges {
  readonly success?: unknown;
  /** By what stands for the client; all texts are markup. */
  readonly action_for_clients?: Readonly<Record<string, ClientAction>> | null;
  /** Later events without a spot left. */
  readonly full_events?: readonly FullEvent[] | null;
  /** Who comes only to later events: their names by their ids. */
  readonly later_clients?: Readonly<Record<string, string>> | null;
}

interface ClientAction {
  readonly action: string;
  readonly events?: readonly string[] | Readonly<Record<string, string>> | null;
}

interface FullEvent {
  readonly id: string;
  readonly date: string;
}

export const TO_WAIT_LIST = 'to_wait_list';
export const INCREASE_MAX_NUMBER = 'increase_class_max_number';
export type FullChoice = typeof TO_WAIT_LIST | typeof INCREASE_MAX_NUMBER;
