import type { Area } from '@core/page/area';
import { dashboard } from './dashboard/dashboard.route';

export const pages: Area['pages'] = {
  'dashboard-reminder': {
    loadComponent: () => import('./dashboard-reminders/dashboard-reminder.page'),
  },
};

export const tabs: Area['tabs'] = {
  dashboard,
  calendar: { loadComponent: () => import('./calendar/calendar.page') },
};
