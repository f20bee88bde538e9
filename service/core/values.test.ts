import assert from 'node:assert/strict';
import { it } from 'node:test';
import { Refusal } from './refusal.ts';
import { moneyOf } from './values.ts';

it('takes a comma for thousands only, and refuses what could be meant otherwise', () => {
  for (const [typed, amount] of [
    ['1,250.50', 1250.5],
    ['1,250,000', 1_250_000],
    ['', 0],
  ] as const)
    assert.equal(moneyOf(typed), amount, typed);
  for (const typed of ['12,50', '1,2500', 'abc', '-1']) assert.throws(() => moneyOf(typed), Refusal, typed);
});
