import { type Observable, of, switchMap } from 'rxjs';
import { outcome } from './outcome';
import type { Reply, ServerRecord } from './reply';

/**
 * Asks for a record as it is by now and stores that with the user's changes: meanwhile somebody else may have changed the
 * rest. What can't be read, or isn't the whole record, is left alone.
 */
export const overCurrent = <T>(
  current: Observable<Reply>,
  isWhole: (record: ServerRecord) => boolean,
  store: (record: T) => Observable<Reply>,
): Observable<Reply> =>
  current.pipe(
    switchMap((reply) => {
      const { done, payload } = outcome(reply, isWhole);
      return done ? store(payload as T) : of(reply);
    }),
  );
