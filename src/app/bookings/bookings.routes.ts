import { inject } from '@angular/core';
import type { Area } from '@core/page/area';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';

const HOME = '/tabs/bookings';

/** The business can hide a tab from its clients, which the app may have yet to learn. */
const unless = (hidden: 'hide_calendar' | 'hide_classes') => async (): Promise<boolean> => {
  const state = inject(StateService);
  await inject(UserService)
    .getClientSettings()
    .catch(() => null);
  return !state.globalState.clientSettings()[hidden];
};

export const pages = {
  'booking-session': { loadComponent: () => import('./session/session.page') },
  'event-class-booking': { loadComponent: () => import('./class/event-class-booking.page') },
  'event-classes-booking': { loadComponent: () => import('./classes/event-classes-booking.page') },
  'event-info': { loadComponent: () => import('./info/event-info.page') },
} satisfies Area['pages'];

export const tabs = {
  bookings: {
    loadComponent: () => import('./tabs/bookings.page'),
    children: [
      {
        path: 'my-booking',
        canMatch: [unless('hide_calendar')],
        loadComponent: () => import('./my-booking/bookings-my-booking.page'),
      },
      {
        path: 'classes',
        canMatch: [unless('hide_classes')],
        loadComponent: () => import('./available-classes/bookings-classes.page'),
      },
      { path: '', pathMatch: 'full', children: [] },
      { path: '**', redirectTo: HOME },
    ],
  },
} satisfies Area['tabs'];
