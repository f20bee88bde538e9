/*
 * Holds the number of unread messages and when it was loaded; the initial 0 makes the first header
 * load it.
 */
import { signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { sessionSlice } from '@core/state/slice';

class MessagingState {
  readonly unread = signal(0);
  readonly lastestUpdateUnread = signal(0);
  readonly timeUnreadRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
}

export const messagingState = sessionSlice(() => new MessagingState());
