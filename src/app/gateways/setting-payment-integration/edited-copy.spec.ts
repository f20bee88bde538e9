/*
 * Follows `editedCopy` through one edit and three reloads, reading the copy after each, since it
 * is computed only when read.
 */
import { signal } from '@angular/core';
import { editedCopy } from './edited-copy';

it("keeps the user's changes when the record is reloaded, and updates the rest", () => {
  const record = signal({ days: '', alert: '' });
  const copy = editedCopy(record);
  copy.update((current) => ({ ...current, days: '5' }));
  record.set({ days: '3', alert: 'Connected' });
  expect(copy()).toEqual({ days: '5', alert: 'Connected' });
  // The change was saved, then changed by another user.
  for (const days of ['5', '1']) {
    // With '5' the source equals the copy, so no edit is left to protect and '1' comes through.
    record.set({ days, alert: 'Connected' });
    expect(copy().days).toBe(days);
  }
});
