import { signal } from '@angular/core';
import { ListState, markStale, sessionSlice } from '@core/state/slice';
import type { MessageModel } from './message.model';

export type MessageTab = 'inbox' | 'sent';

class MessagesState {
  readonly activeTab = signal<MessageTab>('inbox');
  /** The one client whose messages show. */
  readonly filterId = signal<string | null>(null);
  readonly inbox = new ListState<MessageModel>();
  readonly sent = new ListState<MessageModel>();
}

/** The inbox says of a session that was agreed to whether it is booked. */
export const messagesState = sessionSlice(() => new MessagesState(), {
  events: ({ inbox }) => markStale(inbox),
});
