/*
 * Runs the set table inside a small page and types into its real fields. Input events pass through
 * the table component or its time and rating inputs into the bound table, and the tests compare
 * what the fields show with what would be saved. Each change has to settle before the fields are
 * read again.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { SetTableComponent } from './set-table.component';
import { fromQzSets, toQzSets } from './sets';

@Component({
  imports: [SetTableComponent],
  template: `<app-set-table
    [(table)]="table"
    [isEditable]="true"
    [canRemove]="true"
    [options]="['Reps', 'RPE (0-10)']"
  />`,
})
class Page {
  readonly table = signal(
    fromQzSets([
      [
        { name: 'kg', value: 60 },
        { name: 'Time (min:sec)', value: 95 },
        { name: 'RPE (0-10)', value: 12 },
      ],
    ]),
  );
}

async function open() {
  const fixture = TestBed.createComponent(Page);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  // Queried anew on each call, so that fields rendered again after a change are not missed.
  const fields = () => [...page.querySelectorAll('input')];
  return {
    page,
    fields,
    shown: () => fields().map(({ value }) => value),
    saved: () => toQzSets(fixture.componentInstance.table())[0].map(({ value }) => value),
    table: fixture.componentInstance.table,
    settle: () => fixture.whenStable(),
    type: async (index: number, value: string) => {
      fields()[index].value = value;
      fields()[index].dispatchEvent(new Event('input'));
      await fixture.whenStable();
    },
  };
}

describe('SetTableComponent', () => {
  it('accepts numbers, durations and ratings as typed', async () => {
    const { type, shown, saved, table, settle } = await open();
    // The 95 seconds fill two fields, 1 and 35. The rating of 12 is above 10, so it opens empty.
    // That makes four fields for three saved values.
    expect(shown()).toEqual(['60', '1', '35', '']);
    await type(0, '6.2.5');
    expect(shown()[0]).toBe('6.25');
    await type(0, '62,5 kg');
    await type(1, '');
    await type(2, '90');
    await type(3, '7.5');
    expect(shown()).toEqual(['62,5', '', '90', '7.5']);
    expect(saved()).toEqual([62.5, 90, 7.5]);
    // The rating field is rewritten with the cleaned figure, so the user sees the number that is
    // actually stored.
    await type(3, '7-8');
    expect(shown()[3], 'the field shows the saved value').toBe(String(saved()[2]));
    await type(3, '12');
    expect(shown()[3]).toBe('10');
    await type(3, '-3');
    expect(saved()).toEqual([62.5, 90, 0]);
    await type(0, 'abc');
    expect(shown()[0], 'text without a number keeps the weight').toBe('62,5');
    // Arabic, Persian and Devanagari digits are accepted too: 17.5, then 1 minute and 45 seconds,
    // which are saved as 105, then 8.
    for (const [index, figure] of ['١٧٫٥', '١', '۴۵', '८'].entries()) await type(index, figure);
    expect(saved()).toEqual([17.5, 105, 8]);
    await type(1, '1');
    await type(2, '30');
    // Changes the duration from outside while the fields show 1 and 30. At 150 seconds the minutes
    // must become 2, although the seconds stay 30.
    table.update(({ names, rows }) => ({ names, rows: rows.map((row) => row.with(1, { value: '150' })) }));
    await settle();
    expect(shown().slice(1, 3)).toEqual(['2', '30']);
  });

  it('shows a missing value as missing, not as 0', async () => {
    const fixture = TestBed.createComponent(SetTableComponent);
    const set = { kg: '', Reps: '0', 'RPE (0-10)': 7 };
    const cells = Object.entries(set).map(([name, value]) => ({ name, value }));
    fixture.componentRef.setInput('table', fromQzSets([cells]));
    await fixture.whenStable();
    const shown = (fixture.nativeElement as HTMLElement).querySelectorAll('td');
    expect([...shown].map((cell) => cell.textContent.trim())).toEqual(['–', '0', '7']);
  });

  it('moves to the next value with the Next key', async () => {
    const { page, fields } = await open();
    // Elements can only take focus while they are in the document.
    document.body.append(page);
    fields()[0].focus();
    expect(fields()[0].selectionStart, 'typing replaces the whole value').toBe(0);
    for (const next of [1, 2, 3]) {
      // The table listens for the key on its host element, so the event has to bubble up from the
      // field.
      const key = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true });
      document.activeElement?.dispatchEvent(key);
      expect(fields().indexOf(document.activeElement as HTMLInputElement)).toBe(next);
    }
    page.remove();
  });
});
