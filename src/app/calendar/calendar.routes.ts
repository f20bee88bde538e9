import type { Area } from '@core/page/area';
import { dashboard } from './dashboard/dashboard.route';

export const pages = {
  'dashboard-reminder': {
    loadComponent: () => import('./dashboard-reminders/dashboard-reminder.page'),
  },
} satisfies Area['pages'];

export const tabs = {
  dashboard,
  calendar: { loadComponent: () => import('./calendar/calendar.page') },
} satisfies Area['tabs'];
