import { usesText } from './uses-text';

it.each([
  [{ coming: 0, past: 0 }, ''],
  [{ coming: 1, past: 0 }, '<br/>Its 1 booking keeps it.'],
  [{ coming: 68, past: 42 }, '<br/>Its 110 bookings keep it.'],
  [{ past: 0, templates: ['Core & more', 'Yoga'] }, '<br/>These templates lose it: Core &amp; more, Yoga.'],
  [
    { payments: 382, services: ['Silver'] },
    '<br/>Its 382 payments keep it.<br/>These services lose it: Silver.',
  ],
])('says what becomes of all that has what is to be removed: %j', (uses, text) => {
  expect(usesText(uses)).toBe(text);
});
