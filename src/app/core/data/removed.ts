import { type Observable, map } from 'rxjs';
import { outcome } from './outcome';
import type { Reply } from './reply';

const DONE: Reply = { message: 'success', result: { success: true } };

/**
 * Treats a deletion as successful if somebody else has already deleted the record, which the service reports
 * as `gone`.
 */
export const asRemoved = (id: unknown, removing: Observable<Reply>): Observable<Reply> =>
  removing.pipe(map((reply) => (outcome(reply).payload['gone'] === String(id) ? DONE : reply)));
