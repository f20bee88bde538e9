/*
 * Checks the rules behind the payment periods and the membership card: which actions, pauses and
 * payment links are offered, and how dates, credits and terms are worded. The functions are called
 * directly with small records, without rendering anything. Both groups hold the clock at 18 March
 * 2026, 9:00, so "past", "running" and "upcoming" in the data are relative to that day. Periods
 * end on the day after their last one, which explains many of the expected dates.
 */
import { setClock } from '@core/records/clock';
import { isPauseBackwards, initialRange } from '@core/ui/pause-range/pause-range';
import { periodText } from '@core/ui/period-row/period-text';
import {
  changesOf,
  creditTitle,
  isLinked,
  linkActions,
  minimalTerm,
  nextPaymentDay,
  pauseState,
} from './membership-card';
import { ClientMembershipItemModel } from './membership-cards';
import { MembershipPeriodModel, MembershipRenewPeriodModel } from './membership-period.model';
import { isWithoutCredits, pauseChoices, periodActions } from './membership-periods';

/**
 * `state` takes flags as the server's 1, which the model reads as booleans.
 */
const period = (id: string, period_start: string, period_end: string, state: object = {}) =>
  new MembershipPeriodModel({ id, period_start, period_end, ...state });
/**
 * Active unless the record brings its own type, as the spread comes last.
 */
const holding = (record: object) => new ClientMembershipItemModel({ type: 'active', ...record });

describe('membership periods', () => {
  // Months count from 0, so 2 is March.
  beforeEach(() => setClock(new Date(2026, 2, 18, 9)));
  // Called without a date, so that the fixed time doesn't carry over into other tests.
  afterEach(() => setClock());

  it('show their last day, even where the clocks change', () => {
    expect(periodText('2026-03-01', '2026-04-01')).toBe('01 March, 2026 - 31 March, 2026');
    // Where summer time starts on 29 March, that day has 23 hours. Taking 24 hours off midnight of
    // 30 March would give 23:00 on 28 March, so the last day has to be found by calendar days.
    expect(periodText('2026-03-23', '2026-03-30')).toBe('23 March, 2026 - 29 March, 2026');
  });

  it('only offer actions that are still possible', () => {
    // Start days on either side of the fixed 18 March.
    const [past, upcoming] = ['2026-03-16', '2026-03-23'];
    // The last column lists the allowed actions in the order of the keys that periodActions
    // returns, so reordering those keys breaks the test.
    const cases: [start: string, state: object, special: boolean, actions: string][] = [
      [upcoming, {}, false, 'edit skip'],
      [upcoming, {}, true, 'skip'],
      [upcoming, { deleted: 1 }, false, 'restore'],
      [past, { deleted: 1 }, false, ''],
      [past, { deleted: 1, failed: 1 }, false, 'restore retry'],
      [past, { failed: 1 }, false, 'skip retry'],
      [past, { completed: 1 }, false, ''],
      [past, { pending: 1 }, false, ''],
      [upcoming, { is_paused_period: 1 }, false, ''],
    ];
    for (const [start, state, special, actions] of cases) {
      const can = Object.entries(periodActions(period('1', start, '2026-04-01', state), special));
      const names = can.filter(([, isAllowed]) => isAllowed).map(([name]) => name);
      // The row goes along as the message, so that a failure tells which case it was.
      expect(names.join(' '), JSON.stringify([start, state, special])).toBe(actions);
    }
  });

  it('can be paused from today or an upcoming period, until the end of a period', () => {
    // Contains today: a pause can start "today" within it, and it can also be the period in which
    // the pause ends.
    const running = period('a', '2026-03-16', '2026-03-23');
    const next = [period('b', '2026-03-23', '2026-03-30'), period('c', '2026-03-30', '2026-04-06')];
    // Ended on 15 March and is paid, so it appears in neither list below.
    const paid = period('p', '2026-03-09', '2026-03-16', { recurring_item_paid: 1 });
    const ids = (days: readonly { id: string }[]) => days.map(({ id }) => id).join();
    const choices = pauseChoices([paid, running, ...next], {});
    expect([ids(choices.from), ids(choices.to)]).toEqual(['today,b,c', 'a,b,c']);
    expect([choices.pauseFrom, choices.pauseTo, choices.to[1]?.title]).toEqual([
      'today',
      'a',
      '29 March, 2026',
    ]);
    // No period contains today here, so "today" isn't offered as a start.
    expect(ids(pauseChoices(next, {}).from)).toBe('b,c');
    // 23 March is the start of b, and 6 April is the end of c, the day after its last one.
    const set = { pause_date_from: '2026-03-23', pause_date_to: '2026-04-06' };
    // When an existing pause is changed, its dates are selected. A new one has no end.
    expect(initialRange(pauseChoices([running, ...next], set))).toEqual({ pauseFrom: 'b', pauseTo: 'c' });
    // The choices do carry the defaults "today" and "a", but without an existing pause they don't
    // count as a selected range.
    expect(initialRange(choices)).toBeNull();
    const isBackwards = (pauseFrom: string, pauseTo: string) =>
      isPauseBackwards(choices, { pauseFrom, pauseTo });
    // From c to b is backwards, since c starts on 30 March and b's last day is the 29th. Pausing
    // for b alone is fine.
    expect([isBackwards('c', 'b'), isBackwards('b', 'b'), isBackwards('today', 'a')]).toEqual([
      true,
      false,
      false,
    ]);
  });

  it('lose their credits only if they are within a skipped period', () => {
    const skipped = [period('1', '2026-06-01', '2026-06-30')];
    const isLost = (renew_period_from: string, renew_period_to: string) =>
      isWithoutCredits(new MembershipRenewPeriodModel({ renew_period_from, renew_period_to }), skipped);
    // The second credit period runs past 30 June into July, so a partial overlap keeps the
    // credits.
    expect([isLost('2026-06-01', '2026-06-30'), isLost('2026-06-25', '2026-07-05')]).toEqual([true, false]);
  });
});

describe('membership card', () => {
  beforeEach(() => setClock(new Date(2026, 2, 18, 9)));
  afterEach(() => setClock());

  it('shows the status, the credits and the minimal term', () => {
    // The end is the day on which the membership continues. A scheduled pause therefore shows 30
    // April as its last day, while a running one is removed on 1 May.
    const dates = { pause_date_from: '2026-04-01', pause_date_to: '2026-05-01' };
    expect(pauseState(holding(dates))).toEqual({
      status: 'scheduled pause',
      tip: 'Scheduled pause from 01 Apr 2026 to 30 Apr 2026',
    });
    // A cancelled membership ignores the pause dates it still has.
    expect(pauseState(holding({ ...dates, type: 'cancelled' }))).toEqual({ status: 'cancelled', tip: '' });
    expect(pauseState(holding({ ...dates, is_paused: 1 })).tip).toBe('Pause will be removed 01 May 2026');
    expect(creditTitle(holding({ count_sessions: -1 }), false)).toBe('unlimited');
    expect(creditTitle(holding({ count_classes: 8, count_classes_period: '30' }), true)).toBe('8 per month');
    // The day from which fewer sessions apply is added to the title.
    const fewer = { count_sessions: 4, count_sessions_period: '30', fewer_sessions_from: '2026-04-01' };
    expect(creditTitle(holding(fewer), false)).toBe('4 per month from 01 Apr');
    expect(creditTitle(holding({}), true)).toBe('No credits');
    expect(creditTitle(holding({ isViewActiveClient: true, classes: '' }), true)).toBe('No credits');
    // A term of 0 shows nothing, and the period name gets its plural from 2 on.
    const term = (minimal_term: number) => holding({ minimal_term, payment_payment_period_title: 'week' });
    expect([0, 1, 3].map((count) => minimalTerm(term(count), 'stripe'))).toEqual([
      '',
      'Minimal term 1 week',
      'Minimal term 3 weeks',
    ]);
    // For this gateway the term is counted in months, even though the membership's own period is a
    // week.
    expect(minimalTerm(term(3), 'debitsuccess')).toBe('Minimal term 3 months');
  });

  it("hides changes that the gateway doesn't allow", () => {
    // Starts tomorrow, so the start date may still be changed. The same check with 18 March,
    // today, expects false.
    const linked = holding({ start_date: '2026-03-19', clientpay_connected: 1 });
    const free = { isShowChangeStartDate: true, isShowPause: true, isShowPauseOption: false };
    expect(changesOf(linked, 'stripe')).toEqual(free);
    expect(changesOf(linked, 'paysmart')).toEqual({
      ...free,
      isShowChangeStartDate: false,
      isShowPause: false,
    });
    expect(changesOf(holding({ start_date: '2026-03-18' }), 'stripe').isShowChangeStartDate).toBe(false);
    // A client without a forced type counts as linked. The last type contains the gateway's name
    // too, so looking for the name anywhere in the text would wrongly accept it.
    const types = [undefined, 'paysmart_direct_debit', 'old_paysmart'];
    expect(types.map((type) => isLinked(linked, { force_clientpay_type: type }, 'paysmart'))).toEqual([
      true,
      true,
      false,
    ]);
  });

  it('only offers linked payments where they can be set up', () => {
    // Meets the conditions for a setup; most rows below change one thing about it, the gateway or
    // the facts.
    const paid = { owing: 20, term_period: '7', unlimited_membership: 1 };
    const stored = { isStripeConnected: true, isDebitsuccessConnected: true };
    // Existing recurring payments turn "setup" into "options". With debitsuccess already
    // connected, a minimal term needs sub-accounts to be allowed and no sub-account payment to
    // exist yet.
    const cases: [record: object, gateway: string, facts: object, rows: string][] = [
      [paid, 'stripe', stored, 'setup'],
      [paid, 'stripe', {}, ''],
      [paid, 'paysmart', stored, ''],
      [paid, 'stripe_and_gocardless', {}, ''],
      [{ ...paid, can_collect_again: 1 }, 'stripe_and_gocardless', {}, 'setup'],
      [{ ...paid, owing: 0 }, 'stripe', stored, ''],
      [{ ...paid, clientpay_recurring_payment_id: '5' }, 'stripe', stored, 'options'],
      [paid, 'debitsuccess', {}, 'setup'],
      [{ ...paid, term_period: '21' }, 'debitsuccess', {}, ''],
      [paid, 'debitsuccess', stored, 'setup'],
      [{ ...paid, minimal_term: 3 }, 'debitsuccess', stored, ''],
      [
        { ...paid, minimal_term: 3 },
        'debitsuccess',
        { ...stored, isDebitsuccessAllowSubAccount: 1 },
        'setup',
      ],
      [
        { ...paid, minimal_term: 3 },
        'debitsuccess',
        { ...stored, isDebitsuccessAllowSubAccount: 1, isDebitSubRecurringExists: true },
        '',
      ],
    ];
    for (const [record, gateway, facts, rows] of cases) {
      const shown = Object.entries(linkActions(holding(record), gateway, facts)).filter(
        ([, isShown]) => isShown,
      );
      expect(shown.map(([name]) => name).join(), JSON.stringify([record, gateway, facts])).toBe(rows);
    }
  });

  it('starts new payments with the next period', () => {
    // The items hold seconds, whereas `time` below is in milliseconds.
    const at = (day: number) => new Date(2026, 2, day).getTime() / 1000;
    // Day 37 of March rolls over to 6 April, so the last item is a full week too.
    const items = [16, 23, 30].map((day) => ({ from: at(day), to: at(day + 7) }));
    const time = at(18) * 1000;
    expect(nextPaymentDay(items, time)).toBe('2026-03-23');
    // Without the running period, the first one ahead is taken, which is again that of 23 March.
    expect(nextPaymentDay(items.slice(1), time)).toBe('2026-03-23');
    // No day is made up when the running period is the last one or there are no periods.
    expect([nextPaymentDay(items.slice(0, 1), time), nextPaymentDay([], time)]).toEqual(['', '']);
  });
});
