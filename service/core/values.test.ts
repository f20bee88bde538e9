import assert from 'node:assert/strict';
import { it } from 'node:test';
import { Refusal } from './refusal.ts';
import { dayAsked, moneyOf } from './values.ts';

it('takes a comma for thousands only, and refuses what could be meant otherwise', () => {
  for (const [typed, amount] of [
    ['1,250.50', 1250.5],
    ['1,250,000', 1_250_000],
    ['', 0],
  ] as const)
    assert.equal(moneyOf(typed), amount, typed);
  for (const typed of ['12,50', '1,2500', 'abc', '-1']) assert.throws(() => moneyOf(typed), Refusal, typed);
});

it('takes a day with or without its time, and nothing that only begins like one', () => {
  for (const typed of ['', '2028-02-29', '2026-03-10 09:30:00']) assert.equal(dayAsked(typed), typed);
  for (const typed of ['2026-03-10 nonsense', '2026-02-29', '2026-03-10 24:00:00', 'today'])
    assert.throws(() => dayAsked(typed), Refusal, typed);
});
