/*
 * Connects one `PagedList` to a frame, which gets the texts, picture and refresh for it, and to a
 * day list, which gets its rows and `dayOf` to group them. Each event is then drawn by the row
 * component in the template. The component keeps no state of its own, and passes the frame's `add`
 * on to the page.
 */
import { Component, input, output } from '@angular/core';
import type { PagedList } from '@core/data/paged-list';
import { DayListComponent } from '@core/ui/day-list/day-list.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { EventItemComponent } from '../event-row/event-item.component';
import type { EventRowLists } from '../event-row/event-row-lists';
import type { EventModel } from '../event.model';

/**
 * The body of a page that lists upcoming or past events by day. Content with `slot="empty"` is shown if there
 * are none.
 */
@Component({
  selector: 'app-event-list',
  imports: [DayListComponent, EventItemComponent, ListFrameComponent],
  template: `
    <app-list-frame
      [list]="list()"
      skeleton="event"
      [picture]="'assets/img/' + tab() + '_events_empty.svg'"
      [text]="text()"
      [action]="action()"
      [hasButton]="false"
      [refresh]="refresh()"
      moreText="Loading more events..."
      (add)="add.emit()"
    >
      <ng-content select="[slot=empty]" ngProjectAs="[slot=empty]" />
      <app-day-list [rows]="list().rows()" [dateOf]="dayOf" [isLatestFirst]="tab() === 'past'">
        <ng-template let-event>
          <app-event-item-component
            [event]="event"
            [lists]="lists()"
            [showBookingStatus]="showBookingStatus()"
          />
        </ng-template>
      </app-day-list>
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }

    app-event-item-component {
      content-visibility: auto;
      contain-intrinsic-height: auto 68px;
    }
  `,
})
export class EventListComponent {
  readonly list = input.required<PagedList<EventModel>>();
  readonly lists = input.required<EventRowLists>();
  /**
   * Also forms the picture's file name, so 'past' needs `past_events_empty.svg` to exist, and puts
   * the latest day first.
   */
  readonly tab = input.required<'upcoming' | 'past'>();
  /** Shown if the list is empty. */
  readonly text = input('');
  /** The button of an empty list. */
  readonly action = input('');
  readonly refresh = input<(() => Promise<unknown>) | null>(null);
  readonly showBookingStatus = input(false);
  readonly add = output<void>();

  /**
   * "2026-03-05 10:00:00" becomes "2026-03-05". Cutting the text avoids parsing it, so no time
   * zone can shift the day.
   */
  protected readonly dayOf = ({ date }: EventModel) => date.slice(0, 10);
}
