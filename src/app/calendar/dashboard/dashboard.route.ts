import { inject } from '@angular/core';
import { type Route, Router } from '@angular/router';
import { StorageService } from '@core/session/storage.service';
import { FirstEventsService } from '../dashboard-events/first-events.service';

const HOME = '/tabs/dashboard';

/** Staff have four tabs here, and start with the first one. Clients have a single page. */
export const dashboard: Route = {
  data: { isFirst: true },
  loadComponent: () => import('./dashboard.page'),
  children: [
    {
      path: '',
      canMatch: [() => !inject(StorageService).isClientApp()],
      children: [
        {
          path: 'upcoming',
          data: { isFirst: true },
          loadComponent: () => {
            // Don't load events if the code is only being preloaded: they would be outdated later.
            const opened = inject(Router).currentNavigation()?.finalUrl?.toString();
            if (opened?.startsWith(`${HOME}/upcoming`)) inject(FirstEventsService).preload();
            return import('../dashboard-events/dashboard-upcoming.page');
          },
        },
        { path: 'past', loadComponent: () => import('../dashboard-events/dashboard-past.page') },
        { path: 'summary', loadComponent: () => import('../dashboard-summary/dashboard-summary.page') },
        {
          path: 'reminders',
          loadComponent: () => import('../dashboard-reminders/dashboard-reminders.page'),
        },
        { path: '**', redirectTo: `${HOME}/upcoming` },
      ],
    },
    {
      path: '',
      pathMatch: 'full',
      data: { isFirst: true },
      loadComponent: () => import('../dashboard-client/dashboard-client.page'),
    },
    { path: '**', redirectTo: HOME },
  ],
};
