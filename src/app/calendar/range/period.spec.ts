/*
 * Runs a table of cases through the period functions: the bounds that periodOf returns must also
 * be the first and last entry of daysIn, and the title must match.
 */
import { parse } from '@core/records/days';
import { type FirstWeekDay, daysIn, periodOf, periodTitle } from './period';

// 15 March 2026 is a Sunday: it ends the week of the 9th if weeks start on Monday, but begins a
// new one if they start on Sunday.
it.each<['day' | 'week' | 'month', string, FirstWeekDay, string, string, string]>([
  ['day', '2026-03-10', 1, '2026-03-10', '2026-03-10', 'Tuesday, 10 March 2026'],
  ['week', '2026-03-10', 1, '2026-03-09', '2026-03-15', 'Mar 9 - Mar 15, 2026'],
  ['week', '2026-03-15', 1, '2026-03-09', '2026-03-15', 'Mar 9 - Mar 15, 2026'],
  ['week', '2026-03-15', 0, '2026-03-15', '2026-03-21', 'Mar 15 - Mar 21, 2026'],
  ['week', '2026-12-31', 1, '2026-12-28', '2027-01-03', 'Dec 28, 2026 - Jan 3, 2027'],
  ['month', '2026-03-10', 1, '2026-02-23', '2026-04-05', 'March 2026'],
  ['month', '2026-03-10', 0, '2026-03-01', '2026-04-04', 'March 2026'],
])('shows a %s of %s, weeks from %i', (mode, day, first, from, to, title) => {
  expect(periodOf(mode, parse(day), first)).toEqual({ from, to });
  expect(periodTitle(mode, parse(day), first)).toBe(title);
  expect([daysIn({ from, to })[0], daysIn({ from, to }).at(-1)]).toEqual([from, to]);
});
