import { type Observable, forkJoin, map } from 'rxjs';
import { outcome } from '@core/data/outcome';
import type { Reply } from '@core/data/reply';

/** Combines several requests. Returns the first refused reply, if any. */
export const allOf = (requests: readonly Observable<Reply>[]): Observable<Reply> =>
  forkJoin(requests).pipe(map((replies) => replies.find((reply) => !outcome(reply).done) ?? replies[0]));
