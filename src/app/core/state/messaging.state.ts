/*
 * Keeps received and sent messages as separate lists, while the unread count has its own load time
 * and refresh interval.
 */
import { signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { ListState } from './slice';

export class MessagingState {
  readonly inbox = new ListState();
  readonly sent = new ListState();
  readonly activeTab = signal<'inbox' | 'sent'>('inbox');
  readonly unread = signal(0);
  readonly lastestUpdateUnread = signal(0);
  readonly timeUnreadRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
}
