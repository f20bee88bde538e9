import { inject } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { type Write, type WriteQuestion, WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';

interface Changed {
  readonly client_name: string;
  readonly change: string;
}

/** If some of the clients have their own version of the plan, asks whether to use it for the new days. */
function changesQuestion({ changed_for }: ServerRecord): WriteQuestion | null {
  if (!Array.isArray(changed_for)) return null;
  const changed = (changed_for as readonly Changed[]).map(
    ({ client_name, change }) => markup`<b>${client_name}</b>: ${change}`,
  );
  return {
    header: 'Keep these changes?',
    message: changed.join('<br/>'),
    yes: 'Keep changes',
    yesFields: { with_changes: 1 },
    no: 'Leave them out',
    noFields: { with_changes: 0 },
  };
}

/** Returns a function that assigns a plan or program, after asking about clients' own versions. */
export function planAssigner() {
  const [alert, writes] = [inject(AlertService), inject(WriteService)];
  return async ({ send, questionIn, ...write }: Write): Promise<ServerRecord | null> => {
    const result = await writes.runWrite({
      ...write,
      send: (answers) => send({ with_changes: 'ask', ...answers }),
      questionIn: (payload) => changesQuestion(payload) ?? questionIn?.(payload) ?? null,
    });
    const unchanged = (result?.['unchanged_for'] ?? []) as readonly string[];
    if (unchanged.length)
      await alert.tell({
        header: 'Assigned without the changes',
        message: markup`These days were already assigned to <b>${unchanged.join(', ')}</b> without the changes, and will stay that way. Please check them.`,
      });
    return result;
  };
}
