/*
 * Maps the page and tabs of the calendar area to components that load when first opened; leaving
 * the reminder page goes through `mayLeave`.
 */
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';
import { dashboard } from './dashboard/dashboard.route';

export const pages = {
  'dashboard-reminder': {
    loadComponent: () => import('./dashboard-reminders/dashboard-reminder.page'),
    canDeactivate: [mayLeave],
  },
} satisfies Area['pages'];

export const tabs = {
  dashboard,
  calendar: { loadComponent: () => import('./calendar/calendar.page') },
} satisfies Area['tabs'];
