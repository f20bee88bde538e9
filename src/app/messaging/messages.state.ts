import { signal } from '@angular/core';
import { ListState, sessionSlice } from '@core/state/slice';
import type { MessageModel } from './message.model';

export type MessageTab = 'inbox' | 'sent';

class MessagesState {
  readonly activeTab = signal<MessageTab>('inbox');
  /** The one client whose messages show. */
  readonly filterId = signal<string | null>(null);
  readonly inbox = new ListState<MessageModel>();
  readonly sent = new ListState<MessageModel>();
}

export const messagesState = sessionSlice(() => new MessagesState());
