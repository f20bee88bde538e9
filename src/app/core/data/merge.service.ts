import { Injectable, inject } from '@angular/core';
import { EMPTY, type Observable, catchError, from, lastValueFrom, of, switchMap } from 'rxjs';
import { AlertService, type Answer, type Question } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';
import { type Merged, merge } from '@core/records/merge';
import { RefusedRead, rowsOf } from './read-reply';
import type { Reply, ServerRecord } from './reply';
import { type Write, WriteService } from './write.service';

/**
 * A write of a record that others may have changed since it was opened. All three come in the one shape in which they are
 * compared, best as the service takes them: forms differ without anybody having changed anything.
 */
export interface Edit<T extends object> extends Omit<Write, 'send'> {
  readonly opened: T;
  readonly typed: T;
  /** Reads it as it is by now; absent for a new record. Rejects when it can't, or when the record is gone. */
  readonly read?: (() => Promise<T>) | false;
  readonly send: (record: T, answers: ServerRecord) => Observable<Reply>;
  /** Fields that mean something only with each other. The first one speaks for them. */
  readonly together?: readonly (readonly string[])[];
  /** What the user calls fields whose keys don't say it. */
  readonly names?: Readonly<Record<string, string>>;
}

export interface Saved<T> {
  /** What was sent: all that was changed here, in the record as it is by now. */
  readonly record: T;
  /** What the service answered. */
  readonly payload: ServerRecord;
}

/** Lets two people change one record: what each has changed stays. Where that is the same field, the second is asked. */
@Injectable({ providedIn: 'root' })
export class MergeService {
  readonly #alert = inject(AlertService);
  readonly #writes = inject(WriteService);

  /** Like `runWrite`, but nothing is sent until the user has said whose change counts. */
  async save<T extends object>(edit: Edit<T>): Promise<Saved<T> | null> {
    const { opened, typed, read, send, together, names = {}, refused, ignoresServiceText, ...write } = edit;
    if (!read) {
      const payload = await this.#writes.runWrite({
        ...write,
        refused,
        ignoresServiceText,
        send: (answers) => send(typed, answers),
      });
      return payload && { record: typed, payload };
    }
    const met: { latest?: T; merged?: Merged<T>; reason?: string } = {};
    const payload = await this.#writes.runWrite({
      ...write,
      refused: (error) =>
        met.reason ||
        (typeof refused === 'function' ? refused(error) : (!ignoresServiceText && error) || (refused ?? '')),
      send: (answers) =>
        from(read()).pipe(
          switchMap((latest) => {
            const merged = merge(opened, typed, latest, together);
            Object.assign(met, { latest, merged });
            return merged.both.length ? EMPTY : send(merged.mine, answers);
          }),
          catchError((fault: unknown) => {
            // Of a broken connection the user knows already.
            if (!(fault instanceof RefusedRead)) throw fault;
            met.reason = fault.message;
            return of({ error: true });
          }),
        ),
    });
    const { latest, merged } = met;
    if (payload) return { record: merged?.mine ?? typed, payload };
    if (!latest || !merged?.both.length) return null;
    const answer = await this.ask(merged.both, names);
    if (answer === 'closed') return null;
    const { mine, theirs } = merged;
    return this.save({ ...edit, ask: undefined, opened: latest, typed: answer === 'yes' ? mine : theirs });
  }

  /** Whose change of these fields counts: "yes" for one's own, "no" for theirs. */
  ask(both: Merged<unknown>['both'], names: Readonly<Record<string, string>> = {}): Promise<Answer> {
    return this.#alert.ask(whose(both.map((field) => titleOf(field, names))));
  }
}

/** For `read`, where a record is looked for in its list: the user is told when it is gone. */
export function requireFound<T>(found: T | undefined, name: string): T {
  if (!found) throw new RefusedRead(`This ${name} is no longer there`);
  return found;
}

/** The same for a list of the service, as it is by now: `await findIn(this.#records.getNotes(client), ClientNoteModel, id, 'note')`. */
export async function findIn<T extends { readonly id?: string | null }>(
  list: Observable<Reply>,
  record: new (row: object) => T,
  id: string | null | undefined,
  name: string,
): Promise<T> {
  const rows = rowsOf(await lastValueFrom(list));
  return requireFound(
    rows.map((row) => new record(row)).find((one) => one.id === id),
    name,
  );
}

/** "payment_category_id" is what the user calls "Payment category". */
const titleOf = (field: readonly string[], names: Readonly<Record<string, string>>) =>
  names[field.findLast((name) => Object.hasOwn(names, name)) ?? ''] ??
  String(field.at(-1))
    .replace(/_ids?$/, '')
    .replaceAll('_', ' ')
    .replace(/^./, (first) => first.toUpperCase());

const whose = (names: readonly string[]): Question => ({
  header: 'Changed meanwhile',
  message: markup`Somebody else has changed <b>${new Intl.ListFormat('en-GB').format(names)}</b>.`,
  yes: 'Use mine',
  no: 'Keep theirs',
});
