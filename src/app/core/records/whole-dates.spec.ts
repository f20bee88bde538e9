/*
 * Checks which dates and times in an HTML text are wrapped in time elements, written here as
 * square brackets to keep the table readable.
 */
import { keepDatesWhole } from './whole-dates';

// In the last row, the whole tag is matched first, which protects the date in its title, and "8
// amps" fails as no word ends after "am".
it.each([
  ['<b>Yoga</b>, Thu 14 January, 6:00 PM', '<b>Yoga</b>, [Thu 14 January,] [6:00 PM]'],
  [
    'Paid on 05 March, 2027 (until Friday, 7 May 2027).',
    'Paid on [05 March, 2027] (until [Friday, 7 May 2027).]',
  ],
  ['12 March, Thursday', '[12 March, Thursday]'],
  ['Mar 5, 2027 at 11 am?', '[Mar 5, 2027] at [11 am?]'],
  ['<a title="5 May">10 sessions, 8 amps</a>', '<a title="5 May">10 sessions, 8 amps</a>'],
])('keeps the dates and times of %j on one line', (text, expected) =>
  expect(keepDatesWhole(text).replaceAll('<time>', '[').replaceAll('</time>', ']')).toBe(expected),
);
