/*
 * Moves a fake clock past midnight and checks that the day follows.
 */
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { setClock } from '@core/records/clock';
import { currentDay } from './today';

it('updates the current day at midnight while the app is open', () => {
  // Must come before currentDay is called, or its interval would be a real one.
  vi.useFakeTimers();
  setClock('2026-12-31 23:59');
  const today = TestBed.runInInjectionContext(currentDay);
  const day = computed(() => today());
  expect(day()).toBe('2026-12-31');
  setClock('2027-01-01 00:00');
  vi.advanceTimersByTime(60_000);
  expect(day()).toBe('2027-01-01');
  setClock();
  vi.useRealTimers();
});
