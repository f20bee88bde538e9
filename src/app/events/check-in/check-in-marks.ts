import type { ServerRecord } from '@core/data/reply';
import { isTrue } from '@core/records/numbers';

/** One client's spot in an event, with whether the client has come. It goes back as it came but for the marks. */
export interface CheckIn extends ServerRecord {
  readonly event_client_id: string;
  readonly client_first?: string;
  readonly client_last?: string;
  readonly photo_filename_webpath?: string | null;
  readonly color?: string | null;
  readonly checked_in: unknown;
  readonly checked_out: unknown;
  /** How the spot has been settled, as markup; "" while that is open. */
  readonly settled?: string;
}

/** Who is here, by the id of the spot: "in", "out", or "" as long as nobody has looked. */
export type Marks = Readonly<Record<string, string>>;

/** Sets a mark, or removes it if it is already set. */
export const mark = (marks: Marks, id: string, isIn: boolean): Marks => {
  const set = isIn ? 'in' : 'out';
  return { ...marks, [id]: marks[id] === set ? '' : set };
};

export const marksOf = (rows: readonly CheckIn[]): Marks =>
  Object.fromEntries(
    rows.map((row) => [
      row.event_client_id,
      isTrue(row.checked_in) ? 'in' : isTrue(row.checked_out) ? 'out' : '',
    ]),
  );

/** Who has been settled keeps what was settled. */
export const withMarks = (rows: readonly CheckIn[], marks: Marks): readonly CheckIn[] =>
  rows.map((row) => {
    const set = marks[row.event_client_id];
    return row.settled ? row : { ...row, checked_in: set === 'in', checked_out: set === 'out' };
  });
