import { inject } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Reply, ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';

/** Whether further days of a plan are as it was changed for a client, perhaps for an allergy. */
export interface Given {
  readonly with_changes: 'ask' | 0 | 1;
}

interface Changed {
  readonly client_name: string;
  readonly change: string;
}

const isChanged = (payload: ServerRecord): boolean => Array.isArray(payload['changed_for']);

/**
 * Gives clients a plan, or a program of several, for some days. Who had it changed for one of them reads that first, and says
 * whether it stays so.
 */
export function planGiver() {
  const [alert, writes] = [inject(AlertService), inject(WriteService)];
  return async (
    write: Omit<Write, 'send'>,
    send: (given: Given) => Observable<Reply>,
  ): Promise<ServerRecord | null> => {
    const asked = await writes.runWrite({
      ...write,
      send: () => send({ with_changes: 'ask' }),
      isQuestion: (payload) => isChanged(payload) || Boolean(write.isQuestion?.(payload)),
    });
    if (!asked || !isChanged(asked)) return asked;
    const changed = (asked['changed_for'] as readonly Changed[]).map(
      ({ client_name, change }) => markup`<b>${client_name}</b>: ${change}`,
    );
    const answer = await alert.ask({
      header: 'Keep these changes?',
      message: changed.join('<br/>'),
      yes: 'Keep changes',
      no: 'Without them',
    });
    if (answer === 'closed') return null;
    const given = await writes.runWrite({
      ...write,
      send: () => send({ with_changes: answer === 'yes' ? 1 : 0 }),
    });
    const unchanged = (given?.['unchanged_for'] ?? []) as readonly string[];
    if (unchanged.length)
      await alert.tell({
        header: 'Given without the changes',
        message: markup`<b>${unchanged.join(', ')}</b>: these days were there already, without the changes, and stay like that. Please look at them.`,
      });
    return given;
  };
}
