import { Injectable, inject } from '@angular/core';
import { EMPTY, type Observable, from, lastValueFrom, switchMap } from 'rxjs';
import { AlertService, type Answer, type Question } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';
import { type Merged, merge } from '@core/records/merge';
import { enumerated } from '@core/records/texts';
import { RefusedRead, rowsOf } from './read-reply';
import type { Reply, ServerRecord } from './reply';
import { type Write, WriteService } from './write.service';

/**
 * A change to a record that others may have changed since it was opened. `opened`, `typed` and the result of
 * `read` are compared, so they must have the same format, ideally that of the service. Values formatted by a
 * form can differ although no user has changed anything.
 */
export interface Edit<T extends object> extends Omit<Write, 'send'> {
  readonly opened: T;
  readonly typed: T;
  /** Loads the latest version; absent for a new record. Rejects if that fails or the record was deleted. */
  readonly read?: (() => Promise<T>) | false;
  readonly send: (record: T, answers: ServerRecord) => Observable<Reply>;
  /** Groups of fields that only make sense together. A conflict is reported under the first one's name. */
  readonly together?: readonly (readonly string[])[];
  /** Labels for fields whose keys don't match what the user sees. */
  readonly names?: Readonly<Record<string, string>>;
}

export interface Saved<T> {
  /** The record as sent: the latest version with the user's changes. */
  readonly record: T;
  /** The service's response. */
  readonly payload: ServerRecord;
}

/**
 * Saves records that two people may be editing. It keeps both people's changes, and asks the user if both
 * have changed the same field.
 */
@Injectable({ providedIn: 'root' })
export class MergeService {
  readonly #alert = inject(AlertService);
  readonly #writes = inject(WriteService);

  /**
   * Like `runWrite`, but if both have changed the same field, the user first chooses which change to keep.
   */
  async save<T extends object>(edit: Edit<T>): Promise<Saved<T> | null> {
    const { opened, typed, read, send, together, names, ...write } = edit;
    if (!read) {
      const payload = await this.#writes.runWrite({ ...write, send: (answers) => send(typed, answers) });
      return payload && { record: typed, payload };
    }
    const attempt: { latest?: T; merged?: Merged<T> } = {};
    const payload = await this.#writes.runWrite({
      ...write,
      send: (answers) =>
        from(read()).pipe(
          switchMap((latest) => {
            const merged = merge(opened, typed, latest, together);
            Object.assign(attempt, { latest, merged });
            return merged.conflicts.length ? EMPTY : send(merged.mine, answers);
          }),
        ),
    });
    const { latest, merged } = attempt;
    if (payload) return { record: merged?.mine ?? typed, payload };
    if (!latest || !merged?.conflicts.length) return null;
    const answer = await this.ask(merged.conflicts, names);
    if (answer === 'closed') return null;
    const { mine, theirs } = merged;
    return this.save({ ...edit, ask: undefined, opened: latest, typed: answer === 'yes' ? mine : theirs });
  }

  /** Asks whose changes of these fields to keep: "yes" for the user's own, "no" for the other person's. */
  ask(
    conflicts: Merged<unknown>['conflicts'],
    names: Readonly<Record<string, string>> = {},
  ): Promise<Answer> {
    return this.#alert.ask(conflictQuestion(conflicts.map((field) => titleOf(field, names))));
  }
}

/** For `read`, if the record is looked up in a list. Tells the user if it no longer exists. */
export function requireFound<T>(found: T | undefined, name: string): T {
  if (!found) throw new RefusedRead(`This ${name} no longer exists`);
  return found;
}

/**
 * Like `requireFound`, but loads the list: `await findIn(this.#records.getNotes(client), ClientNoteModel, id,
 * 'note')`.
 */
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

/** "payment_category_id" becomes "Payment category". */
const titleOf = (field: readonly string[], names: Readonly<Record<string, string>>) =>
  names[field.findLast((name) => Object.hasOwn(names, name)) ?? ''] ??
  String(field.at(-1))
    .replace(/_ids?$/, '')
    .replaceAll('_', ' ')
    .replace(/^./, (first) => first.toUpperCase());

const conflictQuestion = (names: readonly string[]): Question => ({
  header: 'Changed by somebody else',
  message: markup`You and somebody else have both changed <b>${enumerated(names)}</b>.`,
  yes: 'Use mine',
  no: 'Keep theirs',
});
