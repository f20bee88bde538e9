/*
 * Checks the day view's geometry and colours with plain objects, without rendering a component.
 * The expected pixels rest on a scale of 40 per hour, so changing the calendar's constants changes
 * them too.
 */
import { contrast } from '@core/theme/color-math';
import { dayTiles, getSlotsPost, placeNames, tileColors, tileHeight } from './day-tiles';

/**
 * Takes minutes for readability, while events store their duration in seconds.
 */
const event = (time: string, minutes: number) => ({ date: `2026-03-10 ${time}:00`, duration: minutes * 60 });
const HOUR = 3600;

it.each([
  ['15 minutes with the minimum height', '10:00', 15, 19],
  ['30 minutes', '10:00', 30, 19],
  ['an hour, minus the line', '10:00', 60, 39],
  ['two hours', '10:00', 120, 79],
  ['an event until midnight slightly past the last line', '23:00', 60, 45],
  ['an event past midnight as if it ended at midnight', '23:00', 300, 45],
])('draws %s', (_, time, minutes, height) => {
  // Heights can be fractions, so whole pixels are compared. An event from 23:00 to midnight is
  // drawn until 24:10: 70 minutes × 41 / 60 − 2 = 45.83, hence 45.
  expect(Math.floor(tileHeight(event(time, minutes)))).toBe(height);
});

it.each<[string, (readonly [string, number])[], (readonly [left: number, width: number])[]]>([
  [
    'consecutive events',
    [
      ['09:00', 60],
      ['10:00', 60],
    ],
    [
      [0, 100],
      [0, 100],
    ],
  ],
  [
    'consecutive half hours',
    [
      ['09:00', 30],
      ['09:30', 30],
    ],
    [
      [0, 100],
      [0, 100],
    ],
  ],
  [
    'two events at the same time',
    [
      ['09:00', 60],
      ['09:00', 45],
    ],
    [
      [0, 50],
      [50, 50],
    ],
  ],
  [
    'short events beside a long one',
    [
      ['09:00', 180],
      ['09:00', 60],
      ['10:00', 60],
      ['12:00', 60],
    ],
    [
      [0, 50],
      [50, 50],
      [50, 50],
      [0, 100],
    ],
  ],
])('places %s', (_, events, places) => {
  const tiles = dayTiles(events.map(([time, minutes]) => event(time, minutes)));
  // In the last case the long event spans 360 to 479 pixels. The one at 10:00 (400) reuses the
  // second column, freed at 399, and the one at 12:00 (480) starts a new group with the full
  // width.
  expect(tiles.map(({ left, width }) => [left, width])).toEqual(places);
});

it.each([
  ['readable', '#fff', '#2e3947', { background: '#ffffff', color: '#2e3947' }],
  ['the defaults if there are none', null, null, { background: '#99ccff', color: '#2e3947' }],
  ['the defaults if they are invalid', 'url(//x)', 'red', { background: '#99ccff', color: '#2e3947' }],
])('uses the colours of a category: %s', (_, color, color_text, colors) => {
  expect(tileColors({ color, color_text })).toEqual(colors);
});

it.each([
  ['#eac94c', '#fcf8e5'],
  ['#36a000', '#eaf5e5'],
  ['#36a000', '#36a000'],
  ['#111111', '#000000'],
])('shows a category in %s, with a readable name instead of %s', (own, color_text) => {
  // Only the text colour may give way: the background must stay the category's own, even where
  // both colours are the same.
  const { background, color } = tileColors({ color: own, color_text });
  expect(background).toBe(own);
  expect(contrast(background, color)).toBeGreaterThanOrEqual(4.5);
});

it.each([
  ['its own colour', { block_blocked_color: '#123', block_blocked_opacity: 50 }, '#112233 50%'],
  [
    'its own colour with the default opacity',
    { block_blocked_color: '#123', block_blocked_opacity: 0 },
    '#112233 20%',
  ],
  ["the calendar's default colour", { block_avail_color: '#123', block_blocked_opacity: 50 }, null],
])('shows when a trainer is away in %s', (_, colors, background) => {
  // From 9:00 to 10:30 at 40 pixels per hour gives a top of 9 × 40 = 360 and a height of 1.5 × 40
  // = 60.
  const timeslot = { is_blocked: true, seconds_from: 9 * HOUR, seconds_to: 10.5 * HOUR, ...colors };
  const shown = getSlotsPost(timeslot);
  expect([shown.top, shown.height]).toEqual([360, 60]);
  // A null background stays null here, as `getSlotsPost` returns null if the colour for the slot's
  // kind is missing.
  expect(shown.background).toBe(background && `color-mix(in srgb, ${background}, transparent)`);
});

it('places the names of time slots without covering events or each other', () => {
  const noon = { top: 480, height: 40 };
  const placed = (timeslots: object[], classes: object[] = []) =>
    placeNames(timeslots as [], classes as []).map(({ top, left, width, isBelow }) => [
      top,
      Math.round(left),
      Math.round(width),
      ...(isBelow ? ['below'] : []),
    ]);
  const beside = [
    { top: 360, height: 120 },
    { top: 360, height: 80 },
    { top: 560, height: 120 },
  ];
  const classes = [
    { top: 390, height: 30 },
    { top: 560, height: 60 },
  ];
  // The second name starts at 360, moves below the first name to 384, where the event at 390 is in
  // the way, and ends up at 420.
  expect(placed(beside, classes)).toEqual([
    [360, 0, 100],
    [420, 0, 100],
    [620, 0, 100],
  ]);
  // A slot 40 pixels high has room for two lines, at 480 and 504. Further names join the line with
  // the fewest, the upper one on a tie, so five names split into three and two.
  expect(placed([noon, noon, noon, noon, noon])).toEqual([
    [480, 0, 33],
    [504, 0, 50],
    [480, 33, 33],
    [504, 50, 50],
    [480, 67, 33],
  ]);
  // The event leaves one pixel of the slot free, too little for a name, so both names go below it
  // on lines of their own.
  expect(placed([noon, noon], [{ top: 480, height: 39 }])).toEqual([
    [519, 0, 100, 'below'],
    [543, 0, 100, 'below'],
  ]);
});
