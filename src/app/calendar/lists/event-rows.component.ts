/*
 * Draws events in blocks of a few rows and replaces blocks that aren't needed yet with a
 * placeholder of the height they should have. When a placeholder comes near the screen, `draw`
 * adds its index to `drawn` and the template swaps in the real rows. Blocks are only added to that
 * set until the day or `isFirst` changes.
 */
import { Component, ElementRef, Injector, computed, inject, input, linkedSignal } from '@angular/core';
import { NearDirective } from '@core/ui/near/near.directive';
import { EventItemComponent } from '@app/events/event-row/event-item.component';
import type { EventRowLists } from '@app/events/event-row/event-row-lists';
import type { EventModel } from '@app/events/event.model';
import { keepScrollPosition } from './keep-scroll-position';

/**
 * Rows per block, and the height in pixels of a plain row. The latter has to follow the real row
 * height, or the page length shifts as blocks are drawn.
 */
const STEP = 8;
const ROW = 68;
/** Height of the additional "Canceled" line. */
const CANCELED = 15;

/** The events of a day. Rows far from the screen are empty placeholders, as a month can have a thousand events. */
@Component({
  selector: 'app-event-rows',
  imports: [EventItemComponent, NearDirective],
  template: `
    @for (block of blocks(); track $index) {
      @if (drawn().has($index)) {
        @for (event of block.events; track event.id) {
          <app-event-item-component
            [event]="event"
            [lists]="lists()"
            [isCalendarEvent]="true"
            [isClasses]="isClasses()"
          />
        }
      } @else {
        <div [style.height.px]="block.height" (appNear)="draw($index)"></div>
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class EventRowsComponent {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);

  readonly events = input.required<readonly EventModel[]>();
  readonly lists = input.required<EventRowLists>();
  readonly isClasses = input(false);
  /** Whether the first rows are visible initially. */
  readonly isFirst = input(true);

  /**
   * With 20 events there are blocks of 8, 8 and 4. If one of the last four is canceled, that block
   * is 4 * 68 + 15 = 287 pixels high.
   */
  protected readonly blocks = computed(() => {
    const events = this.events();
    return Array.from({ length: Math.ceil(events.length / STEP) }, (_, at) => {
      const rows = events.slice(at * STEP, (at + 1) * STEP);
      const canceled = rows.filter(({ cancelled }) => cancelled).length;
      return { events: rows, height: rows.length * ROW + canceled * CANCELED };
    });
  });
  /**
   * A string, so reloading the same day's events doesn't notify `drawn`, and rows already drawn
   * stay. It is undefined without events.
   */
  readonly #day = computed(() => this.events()[0]?.date.slice(0, 10));
  protected readonly drawn = linkedSignal<unknown, ReadonlySet<number>>({
    source: this.#day,
    computation: () => new Set(this.isFirst() ? [0] : []),
  });

  protected draw(block: number): void {
    // Has to come before the update, because it measures positions while the placeholder is still
    // in place. The set is then copied, as a signal ignores an update that returns the same
    // object.
    keepScrollPosition(this.#element, this.#injector);
    this.drawn.update((drawn) => new Set([...drawn, block]));
  }
}
