import { signal } from '@angular/core';
import { ListState, markStale, sessionSlice } from '@core/state/slice';
import type { MessageModel } from './message.model';

export type MessageTab = 'inbox' | 'sent';

class MessagesState {
  readonly activeTab = signal<MessageTab>('inbox');
  /** Show only the messages of this client. */
  readonly filterId = signal<string | null>(null);
  readonly inbox = new ListState<MessageModel>();
  readonly sent = new ListState<MessageModel>();
}

/** Reload the inbox when events change, as it shows whether approved sessions are booked. */
export const messagesState = sessionSlice(() => new MessagesState(), {
  events: ({ inbox }) => markStale(inbox),
});
