/*
 * Checks which tabs a client sees and what title they give the page, and which period is requested
 * for the classes.
 */
import { classesWithin } from '../available-classes/classes-within';
import { bookingTabs, titleOf } from './booking-tabs';

const all = { hide_calendar: false, hide_classes: false, hide_sessions: false };
const can = { classes: true, sessions: true };

// The titles are joined by commas, so a tab without a title shows as a trailing comma, while a
// hidden tab leaves no trace.
it.each<[string, Partial<typeof all>, Partial<typeof can>, string, string]>([
  ['everything', {}, {}, 'My Bookings,Classes,Sessions', 'Bookings'],
  ['nothing', { hide_calendar: true, hide_classes: true, hide_sessions: true }, {}, '', 'Bookings'],
  ['one kind', { hide_calendar: true, hide_sessions: true }, {}, 'Classes', 'Classes'],
  ['no bookings of sessions', {}, { sessions: false }, 'My Bookings,Classes,', 'Bookings'],
  [
    'a page without a button',
    { hide_calendar: true, hide_sessions: true },
    { classes: false },
    '',
    'Classes',
  ],
])('shows clients %s', (_, hidden, rights, titles, title) => {
  const tabs = bookingTabs({ ...all, ...hidden }, { ...can, ...rights });
  expect([tabs.map((tab) => tab.title).join(), titleOf(tabs)]).toEqual([titles, title]);
});

it.each([
  ['2026-02-23', '2026-04-05', '2026-03-10 08:00:00', '2026-04-05'],
  ['2026-03-16', '2026-03-22', '2026-03-16 00:00:00', '2026-03-22'],
  ['2026-03-16', '2026-03-16', '2026-03-16 00:00:00', '2026-03-17'],
])("requests the classes from %s to %s that haven't started", (from, to, ...asked) => {
  // Months count from 0, so this is 10 March 2026, 8:00. The first range began in February and is
  // cut to this moment; the single day ends on the next day.
  const now = new Date(2026, 2, 10, 8);
  expect(Object.values(classesWithin({ from, to }, now))).toEqual(asked);
});
