import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { events } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';

type Events = readonly Stored<Event>[];

/** Events before and after a change. Removed ones are missing in `after`, and new ones come last. */
export interface EventChange {
  readonly before: Events;
  readonly after: Events;
}

/** Whether an event takes place. */
export const isOn = ({ cancelled }: Event) => !cancelled;

/** Changes these events, and returns how. To ask what would change, call it in `store.preview`. */
export function changeBy(context: Context, before: Events, act: () => unknown): EventChange {
  const known = new Set(
    events(context)
      .all()
      .map(({ id }) => id),
  );
  act();
  const added = events(context).where(({ id }) => !known.has(id));
  return { before, after: [...before.flatMap(({ id }) => events(context).find(id) ?? []), ...added] };
}
