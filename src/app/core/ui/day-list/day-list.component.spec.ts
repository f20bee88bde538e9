/*
 * Renders `DayListComponent` in a host page and reads the headings and rows back from the DOM. The
 * tests change the page's signals and wait for the fixture to become stable before they look. They
 * cover grouping and order, the limit on the days shown at first, and the reuse of elements when
 * rows are replaced.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DayListComponent } from './day-list.component';

interface Row {
  readonly id?: string;
  readonly name: string;
  readonly date: string | number | null;
}

@Component({
  imports: [DayListComponent],
  template: `
    <app-day-list
      undated="Some day"
      [rows]="rows()"
      [dateOf]="dateOf"
      [isLatestFirst]="isLatestFirst()"
      [startsAtEnd]="startsAtEnd()"
    >
      <ng-template let-row
        ><p>{{ row.name }}</p></ng-template
      >
    </app-day-list>
  `,
})
class Page {
  readonly isLatestFirst = signal(false);
  readonly startsAtEnd = signal(false);
  /**
   * "late" and "next" are only 40 minutes apart, but on either side of midnight. Null and the
   * unreadable "-" must both end up in the undated group.
   */
  readonly rows = signal<readonly Row[]>([
    { name: 'late', date: '2026-03-10 23:30:00' },
    { name: 'never', date: null },
    { name: 'next', date: new Date(2026, 2, 11, 0, 10).getTime() },
    { name: 'unreadable', date: '-' },
    { name: 'early', date: '2026-03-10' },
  ]);
  readonly dateOf = ({ date }: Row): Row['date'] => date;
}

describe('DayListComponent', () => {
  it('groups rows by day, with undated rows last in either order', async () => {
    const fixture = TestBed.createComponent(Page);
    const lines = async () => {
      await fixture.whenStable();
      const found = fixture.nativeElement.querySelectorAll('h2, p') as NodeListOf<HTMLElement>;
      return [...found].map(({ textContent }) => textContent.trim());
    };
    // Within a day, rows keep the order of the input: "late" stays before "early", even when the
    // days are reversed.
    const [tenth, eleventh] = [
      ['10 March, Tuesday', 'late', 'early'],
      ['11 March, Wednesday', 'next'],
    ];
    const undated = ['Some day', 'never', 'unreadable'];
    expect(await lines()).toEqual([...tenth, ...eleventh, ...undated]);
    fixture.componentInstance.isLatestFirst.set(true);
    expect(await lines()).toEqual([...eleventh, ...tenth, ...undated]);
  });

  it('shows the latest of many past days, and earlier ones on demand', async () => {
    const fixture = TestBed.createComponent(Page);
    // One row a day from 1 January to 1 March. Each name is its own timestamp, so `shown` can turn
    // the text back into a date.
    const dates = Array.from({ length: 60 }, (_, index) => new Date(2026, 0, 1 + index).getTime());
    fixture.componentInstance.rows.set(dates.map((date) => ({ name: String(date), date })));
    fixture.componentInstance.startsAtEnd.set(true);
    await fixture.whenStable();
    const element: HTMLElement = fixture.nativeElement;
    const shown = () => [...element.querySelectorAll('p')].map(({ textContent }) => Number(textContent));
    // The first 20 of the 60 days are held back. One click on the button shows them all and
    // removes it.
    expect(shown()).toEqual(dates.slice(-40));
    element.querySelector('button')?.click();
    await fixture.whenStable();
    expect([shown(), element.querySelector('button')]).toEqual([dates, null]);
  });

  it('reuses the element of a row when the list is loaded again', async () => {
    const fixture = TestBed.createComponent(Page);
    const show = async (name: string): Promise<HTMLElement> => {
      fixture.componentInstance.rows.set([{ id: '1', name, date: '2026-03-10' }]);
      await fixture.whenStable();
      return fixture.nativeElement.querySelector('p');
    };
    // The second call passes a new object with the same id. `toBe` compares identity, so the
    // paragraph must be the same element with new text, not a replacement.
    const row = await show('before');
    expect(await show('after')).toBe(row);
    expect(row.textContent).toBe('after');
  });
});
