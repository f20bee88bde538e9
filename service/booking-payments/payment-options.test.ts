/*
 * Checks, without a store or context, which ways of paying termsOf offers for a given set of
 * facts, and when isBookable lets a class be booked. The payment cases share one set of base
 * facts, and each changes only what it is about, so a change to the base can affect every case.
 */
import assert from 'node:assert/strict';
import { describe, it } from 'node:test';
import { isBookable } from '../events/booking-times.ts';
import { termsOf } from './payment-options.ts';

describe('a booking can be paid for', () => {
  const gold = { name: 'Gold', left: 1, client_package_id: '1', client_membership_id: null, renewal: null };
  const facts = {
    cost: 20,
    rule: 'optional_payment',
    restriction: 'none',
    isUnpriced: false,
    credits: [gold],
    hasGateway: true,
    hasStored: true,
    takesOnline: true,
    balance: 50,
  };
  // Each row holds the end of the test's name, the changed facts and the expected ways. The ways
  // must follow the key order of `found` below, as the joined strings are compared exactly.
  const cases: [string, Partial<typeof facts>, string][] = [
    ['with any payment method', {}, 'later credits card inCredit'],
    [
      'later, if the client has neither credits nor a card',
      { credits: [], balance: 19.99, hasGateway: false },
      'later',
    ],
    ['at once', { rule: 'force_payments' }, 'credits card'],
    ['at once, including from the balance', { rule: 'force_payments_or_incredit' }, 'credits card inCredit'],
    ['only with credits', { rule: 'force_credits' }, 'credits'],
    ['with credits, even if it costs nothing', { rule: 'force_credits', cost: 0 }, 'credits'],
    [
      'not at all, if only paid classes take credits',
      { rule: 'force_credits_free_before_start', cost: 0 },
      'free later',
    ],
    ['later, if credits are meant to pay for it', { isUnpriced: true, cost: 0 }, 'later credits'],
    ['with the packages that the class requires', { restriction: 'package_membership' }, 'credits'],
    ['only with money', { restriction: 'payment_only' }, 'card'],
    [
      'later, if it only takes money and the business has no online payments',
      { restriction: 'payment_only', hasGateway: false, takesOnline: false },
      'later',
    ],
    ['not at all', { restriction: 'no_payment_free', rule: 'force_payments' }, 'free later'],
  ];
  for (const [name, changes, ways] of cases)
    it(name, () => {
      const { isFree, isOptional, credits, card, inCredit } = termsOf({ ...facts, ...changes });
      // The number of credits stands in for a flag: 0 is dropped by the filter, as false is.
      const found = { free: isFree, later: isOptional, credits: credits.length, card, inCredit };
      assert.equal(
        Object.entries(found)
          .filter(([, isSo]) => isSo)
          .map(([way]) => way)
          .join(' '),
        ways,
      );
    });
});

it('classes can be booked in the period that the business allows', () => {
  const now = new Date(2026, 2, 10, 8);
  const can = (day: number, hour: number, beforeHours: number, ahead: number, unit: string) =>
    isBookable(new Date(2026, 2, day, hour), now, { beforeHours, ahead, unit });
  assert.deepEqual([can(10, 9, 0, 0, '7'), can(10, 7, 0, 0, '7')], [true, false]);
  // With two hours' notice at 8:00, a class at exactly 10:00 is already too late.
  assert.deepEqual([can(10, 11, 2, 0, '7'), can(10, 10, 2, 0, '7')], [true, false]);
  // The far limit is inclusive, unlike the notice: exactly seven days ahead passes, an hour more
  // doesn't. An `ahead` of 0, as above, sets no such limit for these classes.
  assert.deepEqual([can(17, 8, 0, 1, '7'), can(17, 9, 0, 1, '7')], [true, false]);
  assert.deepEqual([can(10, 10, 0, 2, '-1'), can(10, 11, 0, 2, '-1')], [true, false]);
});
