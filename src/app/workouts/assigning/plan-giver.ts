/*
 * Wraps WriteService so that a write first asks the server whether clients have changed versions
 * of the plan, and afterwards tells the user whose days stayed without the changes. The caller
 * supplies send and may add its own questionIn.
 */
import { inject } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { type Write, type WriteQuestion, WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';

interface Changed {
  readonly client_name: string;
  readonly change: string;
}

/** If the plan was changed for some of these clients, asks whether the new days get the changes too. */
function changesQuestion({ changed_for }: ServerRecord): WriteQuestion | null {
  // Without a list in the reply there is no question, and the caller's own questionIn gets its
  // turn.
  if (!Array.isArray(changed_for)) return null;
  const changed = (changed_for as readonly Changed[]).map(
    ({ client_name, change }) => markup`<b>${client_name}</b>: ${change}`,
  );
  return {
    header: 'Keep these changes?',
    message: changed.join('<br/>'),
    yes: 'Keep changes',
    yesFields: { with_changes: 1 },
    no: 'Without them',
    noFields: { with_changes: 0 },
  };
}

/** Assigns a plan or a program to clients. */
export function planGiver() {
  // Uses inject, so planGiver must be called in an injection context such as a field initializer.
  // The returned function can run later.
  const [alert, writes] = [inject(AlertService), inject(WriteService)];
  return async ({ send, questionIn, ...write }: Write): Promise<ServerRecord | null> => {
    const given = await writes.runWrite({
      ...write,
      // The order of the spread matters: 'ask' is the default, and a with_changes of 1 or 0 among
      // the answers replaces it.
      send: (answers) => send({ with_changes: 'ask', ...answers }),
      // The question about changes takes precedence; the caller's question is considered only if
      // there is none.
      questionIn: (payload) => changesQuestion(payload) ?? questionIn?.(payload) ?? null,
    });
    // A null result gives an empty list, so no notice follows.
    const unchanged = (given?.['unchanged_for'] ?? []) as readonly string[];
    if (unchanged.length)
      await alert.tell({
        header: 'Given without the changes',
        message: markup`<b>${unchanged.join(', ')}</b>: these days were there already, without the changes, and stay like that. Please look at them.`,
      });
    return given;
  };
}
