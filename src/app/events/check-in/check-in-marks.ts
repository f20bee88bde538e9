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

/** A second tap takes the mark away again; only one of the two can be set. */
export const mark = (row: CheckIn, isIn: boolean): CheckIn => ({
  ...row,
  checked_in: isIn && !isTrue(row.checked_in),
  checked_out: !isIn && !isTrue(row.checked_out),
});

/** The rows with the marks that are set in the earlier ones. */
export function withMarks(rows: readonly CheckIn[], earlier: readonly CheckIn[]): readonly CheckIn[] {
  const marks = new Map(earlier.map((row) => [row.event_client_id, row]));
  return rows.map((row) => {
    const { checked_in, checked_out } = (!row.settled && marks.get(row.event_client_id)) || row;
    return { ...row, checked_in, checked_out };
  });
}
