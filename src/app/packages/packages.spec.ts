/*
 * Checks how raw records of packages and memberships become models, and how models become the
 * texts on cards. The records hold numbers as strings, missing fields and markup, and some tests
 * build a second model from the first to show that reading twice changes nothing. Tests that
 * depend on today's date set a fixed clock and reset it afterwards, so that later tests don't
 * inherit it.
 */
import { setClock } from '@core/records/clock';
import { ServiceMembershipModel } from '@app/catalogue/membership.model';
import { ServicePackageModel } from '@app/catalogue/package.model';
import { ClientMembershipModel } from './client-membership.model';
import { ClientPackageModel } from './client-package.model';
import { membershipCards } from './membership-cards';
import { activePackageCard, cardCredits, cardExpiry, packageCards } from './package-cards';

describe('packages', () => {
  // The duration is a count of periods, so '7' with 3 makes three weeks. A count of 0 and a
  // missing count both mean unlimited.
  it.each([
    [{ package_term_period: '7', package_term_count: '1' }, '1 Week'],
    [{ package_term_period: '7', package_term_count: 3 }, '3 Weeks'],
    [{ package_term_period: '7', package_term_count: 0 }, 'unlimited'],
    [{}, 'unlimited'],
  ])('with %j last %s', (record, duration) => {
    const service = new ServicePackageModel(record);
    // The second model is built from the first, whose values are already converted. Both have to
    // give the same text.
    expect([service.durationStr, new ServicePackageModel(service).durationStr]).toEqual([duration, duration]);
  });

  it('have unlimited credits if sold with them, or else if the catalogue says so', () => {
    // -1 means unlimited, also as a string. `package_count_sessions` is what the client was sold
    // and wins over `count_sessions`, so 5 beats -1 below.
    expect(new ClientPackageModel({ count_sessions: '-1' }).packageSessionUnlimited).toBe(true);
    expect(
      new ClientPackageModel({ count_sessions: -1, package_count_sessions: 5 }).packageSessionUnlimited,
    ).toBe(false);
  });

  // Seven of ten sessions are left, hence the share of 0.7 below.
  const ten = { package_count_sessions: 10, count_sessions: 10, count_sessions_leave: 7 };
  // Only the first case returns the total separately, as 10. The two read-only cases put it into
  // the text and leave `total` null. `toMatchObject` compares just the listed keys, so a case
  // without `share` makes no claim about it.
  it.each<[string, record: object, isActive: boolean, isForClient: boolean, expected: object]>([
    ['can be changed', ten, true, false, { text: '7 left from', total: 10, share: 0.7 }],
    ['are read-only for the client', ten, true, true, { text: '7 left from 10', total: null, share: 0.7 }],
    ['are read-only in the history', ten, false, false, { text: '7 left from 10', total: null, share: null }],
    ['were never given', {}, true, false, { text: 'No credits', total: null }],
    ['are used up', { count_sessions: 4 }, false, false, { text: '0 left from 4' }],
    ['never run out', { count_sessions: -1 }, true, false, { text: 'unlimited', total: null }],
  ])('show credits that %s', (_, record, isActive, isForClient, expected) => {
    expect(cardCredits(new ClientPackageModel(record), false, isActive, isForClient)).toMatchObject(expected);
  });

  // Ten sessions with 7 left means 3 were used, so a new total of 3 is used up and 4 isn't. A
  // class credit that is left prevents it, and so does having used nothing, even with a total of
  // 0.
  it.each([
    [{ count_sessions_leave: 7 }, 3, true],
    [{ count_sessions_leave: 7 }, 4, false],
    [{ count_sessions_leave: 7, count_classes_leave: 1 }, 3, false],
    [{ count_sessions_leave: 10 }, 0, false],
  ])('with %j of ten sessions are used up by a total of %i: %s', (left, total, isUsedUp) =>
    expect(new ClientPackageModel({ package_count_sessions: 10, ...left }).isUsedUp(false, total)).toBe(
      isUsedUp,
    ),
  );

  // Today is 10 March here. The expiry date is the first day after the package, so for the client
  // that day already reads as expired and the next one doesn't.
  it.each([
    ['2026-03-10', false, 'Exp. on 10 March, 2026'],
    ['2026-03-10', true, 'Expired: 10 Mar, 2026'],
    ['2026-03-11', true, 'Expires: 11 Mar, 2026'],
    [null, true, undefined],
  ])('with the expiry date %s (seen by the client: %s) show "%s"', (expiry_date, isForClient, text) => {
    setClock('2026-03-10 09:00');
    const holding = new ClientPackageModel({ type: 'active', expiry_date });
    expect(cardExpiry(holding, isForClient)?.text).toBe(text);
    setClock();
  });

  it('are listed oldest first, with deleted ones last in the history', () => {
    // Neither expected order matches this one, so a list that wasn't sorted would fail. A record
    // without a date goes after the dated ones, but still before a deleted one in the history.
    const records = [
      { id: 'no date' },
      { id: 'deleted', created: '2026-01-01', deleted: 1 },
      { id: 'kept', created: '2026-02-01' },
    ];
    const ids = (isActive: boolean) => packageCards(records, isActive).map(({ id }) => id);
    expect(ids(true)).toEqual(['deleted', 'kept', 'no date']);
    expect(ids(false)).toEqual(['kept', 'no date', 'deleted']);
    // A reply that isn't a list gives no cards instead of throwing.
    expect(packageCards({ error: 'no' }, true)).toEqual([]);
  });

  it("are read from the texts in the list of a package's clients", () => {
    // This list delivers texts made for display, which the card has to turn back into values:
    // '$1,250.00' becomes 1250, and '3 left from 10' becomes 3 and 10.
    const record = { id: '1', client_id: '2', client_name: 'Ada', cost: '$1,250.00', is_renew: 0 };
    const card = activePackageCard(
      { ...record, sessions: '3 left from 10', classes: 'unlimited', expiry_date: '05 March, 2021' },
      'Ten sessions',
    );
    expect(card).toMatchObject({
      owing: 1250,
      count_sessions_leave: 3,
      package_count_sessions: 10,
      packageClassUnlimited: true,
      expiry_date: '2021-03-05',
    });
    // Formats the parsed day again and arrives at the text it was read from.
    expect(cardExpiry(card, false)?.text).toBe('Exp. on 05 March, 2021');
    // The text for classes is missing here and gives 0 credits. A missing date gives null, not
    // undefined.
    expect(activePackageCard({ ...record, sessions: '' }, 'None')).toMatchObject({
      package_count_sessions: 0,
      package_count_classes: 0,
      expiry_date: null,
    });
  });
});

describe('memberships', () => {
  // Only a number followed by months gives a term, and tags around it are ignored. A number alone
  // isn't enough, as '12 times' shows.
  it.each([
    ['12 Months', 12],
    ['<b>12 Months</b>', 12],
    ['Monthly rollover', undefined],
    ['12 times', undefined],
  ])('with the duration "%s" have the term %s', (duration_f, count) =>
    expect(new ServiceMembershipModel({ duration_f }).term_count).toBe(count),
  );

  const pause = { pause_date_from: '2026-03-01', pause_date_to: '2026-04-01' };
  // An active membership is paused if it has both pause dates or the `is_paused` flag. A start
  // date alone isn't enough, and cancelled or finished ones keep their type despite a pause.
  it.each([
    [{ type: 'active' }, 'active', 'success'],
    [{ type: 'active', pause_date_from: '2026-03-01' }, 'active', 'success'],
    [{ type: 'active', ...pause }, 'paused', 'danger'],
    [{ type: 'active', is_paused: '1' }, 'paused', 'danger'],
    [{ type: 'cancelled', ...pause }, 'cancelled', 'danger'],
    [{ type: 'finished', ...pause }, 'finished', 'energized'],
  ])('with %j are %s', (record, type, typeStyle) => {
    const membership = new ClientMembershipModel(record);
    expect(membership).toMatchObject({ type, typeStyle });
    // The type passed in may now be 'paused' instead of 'active', and has to survive a second
    // reading.
    expect(new ClientMembershipModel(membership)).toMatchObject({ type, typeStyle });
  });

  describe('cards', () => {
    // Makes 10 March today for all cards below, so an end date on the 10th has been reached and
    // the 11th hasn't.
    beforeEach(() => setClock('2026-03-10 09:00'));
    afterEach(() => setClock());

    // Wraps one record in a list and returns its card. `kind` is spread last, so a test can
    // override either flag.
    const card = (record: object, kind = {}) =>
      membershipCards([record], { isActive: true, isDebitSuccess: true, ...kind })[0];

    it('show the duration, and whether it has expired', () => {
      const weekly = { term_count: 1, term_period: '7', start_date: '2026-01-05' };
      expect(card({ ...weekly, end_date: '2026-03-10' }).durationStr).toBe(
        'Duration: 1 week<br/>Start: 05 Jan 2026<br/><span class="danger mg-t3">Expired: 10 Mar 2026</span>',
      );
      expect(card({ ...weekly, end_date: '2026-03-11' }).durationStr).toContain('<br/>Expires: 11 Mar 2026');
      // An unlimited membership shows no end date, not even one that has been reached.
      expect(card({ ...weekly, unlimited_membership: 1, end_date: '2026-03-10' }).durationStr).toBe(
        'Duration: unlimited<br/>Start: 05 Jan 2026',
      );
    });

    it('show a pause', () => {
      // With `is_paused`, the text names the day of return, `pause_date_to`. Without it, the range
      // ends on the last paused day, one day earlier: 1 April becomes 31 March.
      expect(card({ is_paused: 1, ...pause }).warning).toBe('Services will resume on 01 April 2026');
      expect(card(pause).warning).toBe('will be paused from 01 March 2026 - 31 March 2026');
      // Brackets are removed only as a pair. A text that lacks the closing one stays as it is.
      expect(card({ recurring_paused: '(paused)' }).recurring_paused).toBe('paused');
      expect(card({ recurring_paused: '(paused' }).recurring_paused).toBe('(paused');
    });

    it('all show linked payments as soon as one is linked', () => {
      // The second record has no schedule of its own, but shows linked payments because the first
      // has one.
      const records = [{ clientpay_debitsuccess_schedule_id: '1' }, {}];
      const linked = (isDebitSuccess: boolean) =>
        membershipCards(records, { isActive: true, isDebitSuccess }).map((row) => row.isLinkedPaymentGateway);
      expect(linked(true)).toEqual([true, true]);
      expect(linked(false)).toEqual([false, false]);
    });
  });
});
