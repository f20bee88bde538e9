import { signal } from '@angular/core';
import { editedCopy } from './edited-copy';

it('keeps what was changed when the record is read anew, and takes the rest from there', () => {
  const record = signal({ days: '', alert: '' });
  const copy = editedCopy(record);
  copy.update((current) => ({ ...current, days: '5' }));
  record.set({ days: '3', alert: 'Connected' });
  expect(copy()).toEqual({ days: '5', alert: 'Connected' });
  // Stored by now, and changed by somebody else.
  for (const days of ['5', '1']) {
    record.set({ days, alert: 'Connected' });
    expect(copy().days).toBe(days);
  }
});
