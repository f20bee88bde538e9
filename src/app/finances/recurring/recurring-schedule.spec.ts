/*
 * Tests the schedule functions: periods previewed from terms, periods read from the service, the
 * actions each one allows, and the parsing of terms and names. The clock is fixed at 9:00 on 1
 * March 2024 for each test, because whether a period is upcoming depends on today. The terms and
 * the helper for seconds are shared, with days given as days of that March.
 */
import { setClock, setZone } from '@core/records/clock';
import { toRecurringPayment } from './recurring-payment';
import { actionsOf, nameOf, previewPeriods, storedPeriods, termOf } from './recurring-schedule';

describe('recurring payment schedule', () => {
  beforeEach(() => setClock(new Date(2024, 2, 1, 9)));
  afterEach(() => setClock());

  const terms = { startDate: '2024-03-01', unlimited: false, termCount: 3, termPeriod: '7' };
  // Local midnight of a day in March 2024, as months count from 0.
  const seconds = (day: number) => new Date(2024, 2, day).getTime() / 1000;

  it('shows the periods of a new payment before it is saved', () => {
    // Three periods of 7 days start on 1, 8 and 15 March. Each ends on the day the next one
    // starts, since `to` is exclusive.
    const [first, second, ...more] = previewPeriods(terms);
    expect(first).toMatchObject({ from: '2024-03-01', to: '2024-03-08', id: `${seconds(1)}-${seconds(8)}` });
    expect([second?.from, more.length]).toEqual(['2024-03-08', 1]);
    expect(previewPeriods({ ...terms, unlimited: true }).length).toBe(12);
    expect(previewPeriods({ ...terms, termCount: null })).toEqual([]);
    // A month counts as 30 days.
    expect(previewPeriods({ ...terms, termPeriod: '30' })[1]?.from).toBe('2024-03-31');
  });

  it("starts periods at midnight in the business's time zone, wherever the phone is", () => {
    // The business's zone stays fixed while the phone's zone moves from 14 hours ahead of UTC to
    // 11 hours behind it. The id must not move along, so it is compared with midnights in UTC.
    setZone('UTC');
    for (const phone of ['Pacific/Kiritimati', 'Europe/London', 'Pacific/Pago_Pago']) {
      vi.stubEnv('TZ', phone);
      const [first] = previewPeriods(terms);
      const midnights = [1, 8].map((day) => Date.UTC(2024, 2, day) / 1000);
      expect([first?.from, first?.id], phone).toEqual(['2024-03-01', midnights.join('-')]);
    }
    // Both zones outlive the loop and would shift the dates of later tests if they weren't reset.
    vi.unstubAllEnvs();
    setZone();
  });

  it('offers only actions that are still possible for a period', () => {
    // Day 1 is today and day 8 is upcoming. A skipped period can be restored on day 8 but no
    // longer on day 1. Any state or a pause rules out editing and skipping, and just a failed
    // period offers a retry.
    const cases: [day: number, state: object, actions: string][] = [
      [8, {}, 'edit skip'],
      [8, { deleted: 1 }, 'restore'],
      [1, { deleted: 1 }, ''],
      [1, { failed: 1 }, 'retry'],
      [1, { paid: 1, completed: 1 }, ''],
      [1, { pending: 1 }, ''],
      [1, { completed: 1 }, ''],
      [8, { is_paused_period: 1 }, ''],
    ];
    for (const [day, state, actions] of cases) {
      const sent = { id: '1', from: seconds(day), to: seconds(day + 7), payment_amount: 5, ...state };
      const [period] = storedPeriods({ recurring_payments_list: { 1: sent } });
      const can = Object.entries(actionsOf(period, true)).flatMap(([name, is]) => (is ? name : []));
      expect(can.join(' '), JSON.stringify([day, state])).toBe(actions);
    }
    const [today] = previewPeriods(terms);
    // An unsaved payment has no stored amount to edit, so skipping is all that is left.
    expect(actionsOf(today, false)).toEqual({ edit: false, skip: true, restore: false });
  });

  // A leading number is the count, and the word after it gives the length: "4 3-weeks" is 4
  // periods of 21 days. Without a number, as in "Daily", the term is unlimited and its count is 0.
  // A slash in the date selects day/month/year, so 05/03 is 5 March.
  it.each([
    ['05/03/2024', '12 weeks', { startDate: '2024-03-05', unlimited: false, termCount: 12, termPeriod: '7' }],
    ['05 March, 2024', 'Daily', { startDate: '2024-03-05', unlimited: true, termCount: 0, termPeriod: '1' }],
    ['05 March, 2024', '1 week', { unlimited: false, termCount: 1, termPeriod: '7' }],
    ['05 March, 2024', '4 3-weeks', { unlimited: false, termCount: 4, termPeriod: '21' }],
  ])('reads the terms %s, %s', (date, term, expected) => {
    expect(termOf({ date, term, amount: '$1,200.50' })).toMatchObject({ ...expected, amount: 1200.5 });
  });

  it('reads the name without its status', () => {
    // Each name is read twice, as sent and after conversion, which has already cut the status and
    // added a closing span. Both have to give "Rent".
    for (const name of [
      '<span>Rent<br/>active</span>',
      '<i class="x"></i><span>Rent<br>linked to membership</span>',
    ])
      expect([nameOf({ name }), nameOf(toRecurringPayment({ id: '1', name }))]).toEqual(['Rent', 'Rent']);
  });
});
