import { type Observable, forkJoin, map } from 'rxjs';
import { outcome } from '@core/data/outcome';
import type { Reply } from '@core/data/reply';

/** Several requests as one: done once all are, else with the reply of one that was refused. */
export const allOf = (requests: readonly Observable<Reply>[]): Observable<Reply> =>
  forkJoin(requests).pipe(map((replies) => replies.find((reply) => !outcome(reply).done) ?? replies[0]));
