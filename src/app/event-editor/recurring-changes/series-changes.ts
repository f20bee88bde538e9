/** How saving would change the clients of later events in the series. */
export interface SeriesChanges {
  readonly success?: unknown;
  /** By the client's name. All texts are markup. */
  readonly action_for_clients?: Readonly<Record<string, ClientAction>> | null;
  /** Later classes without enough spots. */
  readonly full_events?: readonly FullEvent[] | null;
  /** Names of the clients who lose a spot in this or a later event, by id. */
  readonly losing_clients?: Readonly<Record<string, string>> | null;
  /** Names of the clients who are booked on the days that the save adds, by id. */
  readonly new_day_clients?: Readonly<Record<string, string>> | null;
  /** Names of clients only booked into later events, by id. */
  readonly later_clients?: Readonly<Record<string, string>> | null;
  /** Whether the trainer has booked clients into this event, but none into others of the series yet. */
  readonly is_only_one_with_clients?: unknown;
  /** The ids of `later_clients` for whom nothing changes, as only other weekdays move. */
  readonly staying_clients?: readonly string[] | null;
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
