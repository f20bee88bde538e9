/*
 * Draws a fixed set of sections, each with one heading bar and as many item placeholders as its
 * entry in `days` asks for. It takes no inputs, so the parent decides when to show it.
 */
import { Component } from '@angular/core';
import { EventSkeletonItemComponent } from './event-skeleton-item.component';

/** Grey bars for three days of events, shown while a list of events loads. */
@Component({
  selector: 'app-event-skeleton-list-component',
  imports: [EventSkeletonItemComponent],
  template: `
    @for (rows of days; track $index) {
      <section>
        <div class="heading"><i></i></div>
        @for (row of rows; track $index) {
          <app-event-skeleton-item-component />
        }
      </section>
    }
  `,
  styleUrl: '../skeleton/skeleton.component.css',
  styles: `
    :host {
      padding: 0;
    }

    .heading {
      display: flex;
      align-items: center;
      height: 24px;
    }

    .heading i {
      width: 168px;
      height: 16px;
    }
  `,
  host: { 'aria-busy': 'true', 'aria-label': 'Loading' },
})
export class EventSkeletonListComponent {
  /**
   * Only the lengths count: the elements are undefined, so the template tracks by index. [3, 4, 3]
   * draws ten items.
   */
  protected readonly days = [3, 4, 3].map((count) => Array.from({ length: count }));
}
