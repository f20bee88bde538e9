import { usesText } from './uses-text';

it.each([
  [{ coming: 0, past: 0 }, ''],
  [{ coming: 1, past: 0 }, "<br/>1 coming booking has it. It keeps it, but it can't be chosen any more."],
  [
    { coming: 3, past: 1 },
    "<br/>3 coming bookings and 1 past booking have it. They keep it, but it can't be chosen any more.",
  ],
  [
    { coming: 0, past: 0, templates: ['Core & more', 'Yoga'] },
    '<br/>These templates will be without it: Core &amp; more, Yoga.',
  ],
])('says how many bookings have what is to be removed: %j', (uses, text) => {
  expect(usesText(uses)).toBe(text);
});
