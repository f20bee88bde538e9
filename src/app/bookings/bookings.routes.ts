/*
 * Declares the booking pages and the bookings tab with its child routes, each loaded on demand.
 */
import type { Area } from '@core/page/area';
import { type HideSwitch, isHidden } from '@core/session/is-hidden';

const HOME = '/tabs/bookings';

/**
 * Runs when the router tries to match a route. On false the router goes on to the later routes, so
 * a hidden child ends at `**` and is redirected to the tab itself.
 */
const unless = (hidden: HideSwitch) => async (): Promise<boolean> => !(await isHidden(hidden));

export const pages = {
  'booking-session': { loadComponent: () => import('./session/session.page') },
  'event-class-booking': { loadComponent: () => import('./class/event-class-booking.page') },
  'event-classes-booking': { loadComponent: () => import('./classes/event-classes-booking.page') },
  'event-info': { loadComponent: () => import('./info/event-info.page') },
} satisfies Area['pages'];

/**
 * The order of the children matters: the empty path must come before `**`, or the redirect to the
 * tab would match again instead of stopping there.
 */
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
