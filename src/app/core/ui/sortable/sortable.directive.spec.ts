/*
 * Tests moves by arrow key through real handles: a `keydown` on the button reaches the handle's
 * `step`, then that of its list, which emits `sorted`. One host only records what was emitted,
 * with lists inside a list. The other applies each move to its rows, so that repeated keys can be
 * tested.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { moveItem } from '@core/records/move-item';
import { SortHandleComponent } from './sort-handle.component';
import { type Moved, SortableDirective } from './sortable.directive';

@Component({
  imports: [SortHandleComponent, SortableDirective],
  template: `
    <div appSortable (sorted)="moves.set(['meal', $event.from, $event.to])">
      @for (meal of [1, 2]; track meal) {
        <section>
          <app-sort-handle [label]="'Meal ' + meal" />
          <div appSortable (sorted)="moves.set(['food', $event.from, $event.to])">
            @for (food of ['a', 'b', 'c']; track food) {
              <p><app-sort-handle [label]="'Food ' + meal + food" /></p>
            }
          </div>
        </section>
      }
    </div>
  `,
})
class Page {
  /**
   * Holds just the latest move, with the name of the list that emitted it. It stays empty if
   * neither list emits.
   */
  readonly moves = signal<readonly unknown[]>([]);
}

@Component({
  imports: [SortHandleComponent, SortableDirective],
  template: `
    <div appSortable (sorted)="move($event)">
      @for (row of rows(); track row) {
        <p><app-sort-handle [label]="row" /></p>
      }
    </div>
  `,
})
class Sorted {
  readonly rows = signal<readonly string[]>(['a', 'b', 'c', 'd']);
  move({ from, to }: Moved): void {
    this.rows.update((rows) => moveItem(rows, from, to));
  }
}

describe('SortableDirective', () => {
  // "Food 2b" has index 1 of 3, so down gives 1 + 1 = 2. "Food 1c" has index 2, and 3 is past the
  // end, so nothing is emitted, not even by the outer list.
  it.each([
    ['Meal 1', 'ArrowDown', ['meal', 0, 1]],
    ['Food 2b', 'ArrowDown', ['food', 1, 2]],
    ['Food 2b', 'ArrowUp', ['food', 1, 0]],
    // A row can't leave its list.
    ['Food 1c', 'ArrowDown', []],
    ['Meal 1', 'ArrowUp', []],
  ])('moves %s with %s, but only within its list', async (label, key, moved) => {
    const fixture = TestBed.createComponent(Page);
    // The handles get their `aria-label` from a binding, so they can't be found by it before the
    // first render.
    await fixture.whenStable();
    const handle = (fixture.nativeElement as HTMLElement).querySelector(`[aria-label="${label}"]`);
    handle?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    expect(fixture.componentInstance.moves()).toEqual(moved);
  });

  it('keeps moving a row while its key is held down', async () => {
    const fixture = TestBed.createComponent(Sorted);
    await fixture.whenStable();
    const handle = (fixture.nativeElement as HTMLElement).querySelector('[aria-label="d"]');
    // Nothing is awaited between the two keys, so the second relies on the list having redrawn at
    // once. "d" goes from 3 to 2, then from 2 to 1. With the old order still in the DOM, the
    // second key would emit 3 to 2 again and move "c" instead.
    for (let step = 0; step < 2; step += 1)
      handle?.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp', bubbles: true }));
    expect(fixture.componentInstance.rows()).toEqual(['a', 'd', 'b', 'c']);
  });
});
