/*
 * Checks the text for used and unused entries: zero counts add no line, upcoming and past bookings
 * are summed (68 + 42 = 110), and an ampersand in a name is escaped.
 */
import { usesText } from './uses-text';

it.each([
  [{ upcoming: 0, past: 0 }, ''],
  [{ upcoming: 1, past: 0 }, '<br/>1 booking will keep it.'],
  [{ upcoming: 68, past: 42 }, '<br/>110 bookings will keep it.'],
  [
    { past: 0, templates: ['Core & more', 'Yoga'] },
    '<br/>It will be removed from these templates: Core &amp; more, Yoga.',
  ],
  [
    { payments: 382, services: ['Silver'] },
    '<br/>382 payments will keep it.<br/>It will be removed from this service: Silver.',
  ],
])('lists what keeps and what loses a deleted entry: %j', (uses, text) => {
  expect(usesText(uses)).toBe(text);
});
