/*
 * Checks how `plansOf` splits plans between the tabs and orders them, with today fixed at
 * 2026-03-10.
 */
import { NutritionPlanModel } from '../nutrition-plan.model';
import { plansOf } from './nutrition-days';

it('counts today as upcoming, and shows the earliest day first on both tabs', () => {
  const plans = [
    null,
    '2026-03-11',
    '2026-03-10 23:30:00',
    '2026-03-09',
    '2024-12-31',
    '2026-03-10',
    '-',
  ].map((assigned_date, at) => new NutritionPlanModel({ id: String(at), name: 'Lean', assigned_date }));
  const idsOf = (tab: 'upcoming' | 'past') => plansOf(plans, tab, '2026-03-10').map(({ id }) => id);
  // Plans 2 and 5 fall on the same day despite the time, so they keep their input order.
  expect(idsOf('upcoming')).toEqual(['2', '5', '1']);
  expect(idsOf('past')).toEqual(['4', '3', '0', '6']);
});
