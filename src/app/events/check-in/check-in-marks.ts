import type { ServerRecord } from '@core/data/reply';
import { isTrue } from '@core/records/numbers';

/** A client's booking, with whether the client came. Everything but the marks is sent back unchanged. */
export interface CheckIn extends ServerRecord {
  readonly event_client_id: string;
  readonly client_first?: string;
  readonly client_last?: string;
  readonly photo_filename_webpath?: string | null;
  readonly color?: string | null;
  readonly checked_in: unknown;
  /** The client didn't come. */
  readonly checked_out: unknown;
  /** How the booking was reconciled, as markup, or "" if it wasn't. */
  readonly settled?: string;
}

export type Mark = 'attended' | 'missed';

/** Whether clients came, by booking id, or "" if that isn't marked. */
export type Marks = Readonly<Record<string, Mark | ''>>;

/** Sets a mark, or removes it if it is already set. */
export const mark = (marks: Marks, id: string, set: Mark): Marks => ({
  ...marks,
  [id]: marks[id] === set ? '' : set,
});

export const marksOf = (rows: readonly CheckIn[]): Marks =>
  Object.fromEntries(
    rows.map((row) => [
      row.event_client_id,
      isTrue(row.checked_in) ? 'attended' : isTrue(row.checked_out) ? 'missed' : '',
    ]),
  );

/** Clients who have been reconciled keep their attendance. */
export const withMarks = (rows: readonly CheckIn[], marks: Marks): readonly CheckIn[] =>
  rows.map((row) => {
    const set = marks[row.event_client_id];
    return row.settled ? row : { ...row, checked_in: set === 'attended', checked_out: set === 'missed' };
  });
