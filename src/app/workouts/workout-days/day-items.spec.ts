/*
 * Builds one list from plans and rest days around a fixed today, 2026-03-10, and reads it tab by
 * tab. The input is deliberately out of order, so the expected keys prove the sorting as well as
 * the choice of tab.
 */
import { type ClientPlan, dayItems, itemsOf } from './day-items';

const plan = (
  assign_id: string,
  assigned_date: string | null,
  more: Partial<ClientPlan> = {},
): ClientPlan => ({
  id: '7',
  name: 'Full body',
  assign_id,
  assigned_date,
  is_active: true,
  ...more,
});

const ITEMS = dayItems(
  [
    plan('tomorrow', '2026-03-11'),
    plan('done today', '2026-03-10', { completed_record_date: '2026-03-09' }),
    plan('later today', '2026-03-10 00:00:00', { is_active: false }),
    plan('yesterday', '2026-03-09', { is_completed_workout: '0' }),
    plan('long ago', '2024-12-31', { is_completed_workout: '1' }),
    plan('undated', null),
    plan('unreadable', '-'),
    plan('archived', '', { is_active: '0' }),
  ],
  [
    { id: 'today', assigned_day: '2026-03-10' },
    { id: 'never', assigned_day: null },
    { id: 'before', assigned_day: '2026-03-01' },
  ],
  '2026-03-10',
);

it('sorts workouts and rest days into tabs by date, with rest days last on each day', () => {
  const keysOf = (...tab: [Parameters<typeof itemsOf>[1], boolean?]) =>
    itemsOf(ITEMS, ...tab).map(({ key }) => key.replace('plan ', ''));
  // Today counts as upcoming, even for a completed plan. "later today" is inactive but still
  // listed, as `isActive` only filters undated workouts.
  expect(keysOf('active', true)).toEqual(['done today', 'later today', 'rest today', 'tomorrow']);
  // A rest day without a date goes to this tab, not to the unscheduled one, and undated items sort
  // last.
  expect(keysOf('archived', false)).toEqual(['long ago', 'rest before', 'yesterday', 'rest never']);
  expect(keysOf('unscheduled', true)).toEqual(['undated', 'unreadable']);
  expect(keysOf('unscheduled', false)).toEqual(['archived']);
  expect(keysOf('unscheduled')).toEqual(['undated', 'unreadable', 'archived']);
  // Either a true flag or a completion date is enough; the "0" of "yesterday" counts as false.
  const done = ITEMS.filter((item) => !item.is_rest_day && item.isCompleted).map(({ key }) => key);
  expect(done).toEqual(['plan long ago', 'plan done today']);
});
