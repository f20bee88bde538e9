/*
 * Holds the profile's data in parts with their own load times, so one can go stale while others
 * stay fresh.
 */
import { signal } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { BaseState, createSlice } from './slice';

export class SharedDocState {
  readonly items = signal<readonly unknown[]>([]);
  readonly lastestUpdateTime = signal(0);
  readonly timeRefresh = signal(AppConstants.TIME_REFRESH_5MINS);
}

export class ProfileState {
  readonly personal = new BaseState();
  readonly pushNoti = new BaseState();
  readonly notifications = new BaseState();
  readonly paymentMethods = new BaseState();
  /**
   * Stale after one minute, while the other parts keep five.
   */
  readonly invoices = createSlice(BaseState, { timeRefresh: AppConstants.TIME_REFRESH_1MINS });
  readonly sharedDoc = new SharedDocState();
}
