import { clashQuestion } from './clash-question';

const [THERE, BUSY, ASKED, AWAY, SURE] = [
  'There is already another event booked in during this time frame.',
  'A client is already booked at this time.',
  'A session request was approved for this time, but is not booked yet.',
  'The trainer is unavailable on:',
  'Are you sure you want to continue?',
];
const days = (count: number) => Array.from({ length: count }, (_, at) => `2026-07-0${at + 1} 18:00:00`);

it.each<[string, unknown, string | undefined]>([
  ['nothing', 0, undefined],
  ['one event', 1, `${THERE}<br/>${SURE}`],
  ['one date of a series', { dates: days(1) }, `${THERE}<br/><b>Wed 1 Jul 2026, 6:00 PM</b><br/>${SURE}`],
  ['a busy client', { clients: days(1) }, `${BUSY}<br/><b>Wed 1 Jul 2026, 6:00 PM</b><br/>${SURE}`],
  ['an approved request', { requests: days(1) }, `${ASKED}<br/><b>Wed 1 Jul 2026, 6:00 PM</b><br/>${SURE}`],
  [
    'a holiday',
    { dates: [], unavailable: days(2) },
    `${AWAY}<br/><b>Wed 1 Jul 2026, 6:00 PM<br/>Thu 2 Jul 2026, 6:00 PM</b><br/>${SURE}`,
  ],
])('asks before a trainer or client is booked who is not free: %s', (_, found, text) => {
  expect(clashQuestion(found)?.message).toBe(text);
});

it('lists only the first dates of a long series', () => {
  expect(clashQuestion({ dates: days(7) })?.message).toContain('Sun 5 Jul 2026, 6:00 PM<br/>and 2 more');
});
