/*
 * Checks which charged item a cash payment is matched with when the payment names none. Each test
 * builds a small ledger by hand and compares the pairs of payment id and item id from `paidItems`.
 * Payments missing from the expected pairs must stay unmatched.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import type { Stored } from '../core/store.ts';
import { newPayment } from './ledger.ts';
import type { Charge, Payment } from './ledger.ts';
import { paidItems } from './paid-items.ts';

const charge = (id: string, date: string, amount: number) => ({
  id,
  item_id: id,
  client_id: '1',
  category_id: '',
  description: '',
  date,
  amount,
});
/**
 * Has no `item_id`, so a match can't come from a stored link.
 */
const cash = (id: string, date: string, amount: number) => ({
  ...newPayment({ client_id: '1', date, amount }),
  id,
});

it('matches cash with the only item of that price, the only one on that day, or one of several alike', () => {
  const charges = [
    charge('10', '2026-03-02', 40),
    charge('11', '2026-03-09', 40),
    charge('12', '2026-03-09', 90),
    charge('13', '2026-03-16', 40),
    charge('14', '2026-03-16', 5),
    charge('15', '2026-03-16', 5),
    { ...charge('16', '2026-03-18', 20), client_id: '2' },
    charge('17', '2026-03-18', 20),
    // For two children. Their mother pays for both.
    { ...charge('18', '2026-03-19', 15), client_id: '2' },
    { ...charge('19', '2026-03-19', 15), client_id: '3' },
  ];
  // Payment 22 finds item 12 already matched with 21. Payment 23 stays open because items 10 and
  // 13 both cost 40 and neither is dated the 17th.
  const payments = [
    cash('20', '2026-03-09', 40),
    cash('21', '2026-03-10', 90),
    cash('22', '2026-03-10', 90),
    cash('23', '2026-03-17', 40),
    cash('24', '2026-03-17', 5),
    cash('25', '2026-03-17', 5),
    cash('26', '2026-03-18', 20),
    cash('27', '2026-03-19', 15),
    cash('28', '2026-03-19', 15),
  ];
  assert.deepEqual(
    [...paidItems({ charges, payments })],
    [
      ['20', '11'],
      ['21', '12'],
      ['24', '14'],
      ['25', '15'],
      ['26', '17'],
      ['27', '18'],
      ['28', '19'],
    ],
  );
});

it('matches cash with an item sold later that day, unless it may have been for an older one', () => {
  const sold = charge('21', '2026-03-09', 100);
  const early = cash('20', '2026-03-09', 100);
  const match = (charges: readonly Stored<Charge>[], ...later: readonly Stored<Payment>[]) =>
    [...paidItems({ charges, payments: [early, ...later] })].flat();
  assert.deepEqual(match([sold]), ['20', '21']);
  assert.deepEqual(match([charge('10', '2026-03-02', 30), sold]), ['20', '21']);
  // Together 120 was owed before, enough to use up the whole 100, unlike the 30 above.
  const debts = [charge('10', '2026-03-02', 60), charge('11', '2026-03-02', 60)];
  assert.deepEqual(match([...debts, sold]), []);
  // Its lower id puts it in the books before the payment, though its day comes later.
  const bookedBefore = charge('10', '2026-03-16', 100);
  assert.deepEqual(match([bookedBefore, sold]), []);
  assert.deepEqual(match([charge('21', '2026-03-10', 100)]), []);
  // Payment 22 was entered after item 21, so it wins over the earlier 20.
  assert.deepEqual(match([sold], cash('22', '2026-03-09', 100)), ['22', '21']);
});
