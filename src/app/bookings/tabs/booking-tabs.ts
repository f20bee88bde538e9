import type { ClientSettingsModel } from '@core/people/client-settings.model';
import type { RoutedTab } from '@core/ui/routed-tabs/routed-tabs.component';

export interface BookingRights {
  readonly classes: boolean;
  readonly sessions: boolean;
}

type Hidden = Pick<ClientSettingsModel, 'hide_calendar' | 'hide_classes' | 'hide_sessions'>;

/**
 * The tabs under "Bookings". The tab of a kind of booking that the business doesn't accept has no title, and
 * only shows if it is the only tab.
 */
export function bookingTabs(hidden: Hidden, can: BookingRights): readonly RoutedTab[] {
  return [
    { key: 'my-booking', title: 'My Bookings', isShown: !hidden.hide_calendar },
    { key: 'classes', title: can.classes ? 'Classes' : '', isShown: !hidden.hide_classes },
    { key: 'sessions', title: can.sessions ? 'Sessions' : '', isShown: !hidden.hide_sessions },
  ].filter(({ isShown }) => isShown);
}

const TITLES = new Map<string, string>(
  Object.entries({
    'my-booking': 'My Bookings',
    classes: 'Classes',
    sessions: 'Sessions',
  }),
);

/** If there is only one tab, it gives the page its title. */
export const titleOf = (tabs: readonly RoutedTab[]): string =>
  (tabs.length === 1 && TITLES.get(tabs[0].key)) || 'Bookings';
