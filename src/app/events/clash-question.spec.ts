/*
 * Checks how the question is worded for each form of reply: 0, 1, or dates listed by reason. The
 * order of the sentences and the exact markup count.
 */
import { bulletList } from '@core/records/markup';
import { clashQuestion } from './clash-question';

const [THERE, BUSY, ASKED, AWAY, SURE] = [
  'There is already another event booked in during this time frame.',
  'A client is already booked at this time.',
  "A session was approved for this time, but isn't booked yet.",
  'The trainer is unavailable on:',
  'Are you sure you want to continue?',
];
const WED = 'Wed 1 Jul 2026, 6:00 PM';
/**
 * Evening times on consecutive days from 1 July. The fixed 0 before the day limits the count to 9.
 */
const days = (count: number) => Array.from({ length: count }, (_, at) => `2026-07-0${at + 1} 18:00:00`);

it.each<[string, unknown, string | undefined]>([
  ['nothing', 0, undefined],
  ['one event', 1, `${THERE}<br/>${SURE}`],
  ['one date of a series', { dates: days(1) }, `${THERE}<br/>${bulletList([WED])}<br/>${SURE}`],
  ['a busy client', { clients: days(1) }, `${BUSY}<br/>${bulletList([WED])}<br/>${SURE}`],
  [
    'a busy client whose name is known',
    { clients: days(1), busy_clients: ['Ana <Lima>'] },
    `Ana &lt;Lima&gt; is already booked at this time.<br/>${bulletList([WED])}<br/>${SURE}`,
  ],
  ['an approved request', { requests: days(1) }, `${ASKED}<br/>${bulletList([WED])}<br/>${SURE}`],
  [
    'a holiday',
    { dates: [], unavailable: days(2) },
    `${AWAY}<br/>${bulletList([WED, 'Thu 2 Jul 2026, 6:00 PM'])}<br/>${SURE}`,
  ],
])("asks before booking a trainer or client who isn't free: %s", (_, found, text) => {
  // If there is nothing to ask, the question is null, and ?. turns that into the undefined of the
  // first row.
  expect(clashQuestion(found)?.message).toBe(text);
});

// Of seven dates, the first five are listed, up to 5 July, and the other two are only counted.
it('lists only the first dates of a long series', () => {
  expect(clashQuestion({ dates: days(7) })?.message).toContain('Sun 5 Jul 2026, 6:00 PM</li><li>and 2 more');
});
