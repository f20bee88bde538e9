import { type Observable, map } from 'rxjs';
import { outcome } from './outcome';
import type { Reply } from './reply';

const DONE: Reply = { message: 'success', result: { success: true } };

/** For a removal: what somebody else has removed already, as the service says by its id, is as good as removed. */
export const asRemoved = (id: unknown, removing: Observable<Reply>): Observable<Reply> =>
  removing.pipe(map((reply) => (outcome(reply).payload['gone'] === String(id) ? DONE : reply)));
