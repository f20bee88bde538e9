/*
 * Wraps the shared event item for the day view and colours the host element, looking up the
 * event's category in the lists it is given.
 */
import { Component, computed, input } from '@angular/core';
import { EventItemComponent } from '@app/events/event-row/event-item.component';
import type { EventRowLists } from '@app/events/event-row/event-row-lists';
import type { EventModel } from '@app/events/event.model';
import { tileColors } from './day-tiles';

/** An event in the day view, in the colours of its category. A tap opens its menu. */
@Component({
  selector: 'app-calendar-event-component',
  imports: [EventItemComponent],
  template: `
    <app-event-item-component
      [event]="event()"
      [lists]="lists()"
      [isCalendarEvent]="true"
      [isCalendarDayView]="true"
    />
  `,
  styles: `
    :host {
      display: block;
      overflow: hidden;
      border-radius: 6px;
      background: var(--fill);
      /* Shows where a white or black tile ends. */
      outline: 1px solid color-mix(in srgb, var(--text) 14%, transparent);
      outline-offset: -1px;
    }
  `,
  host: { '[style.background]': 'colors()?.background', '[style.color]': 'colors()?.color' },
})
export class CalendarEventComponent {
  readonly event = input.required<EventModel>();
  readonly lists = input.required<EventRowLists>();
  protected readonly colors = computed(() => {
    const { isLoaded, rows } = this.lists().categories;
    // Until the categories have loaded, null leaves the inline styles unset and the stylesheet's
    // `--fill` shows. After that, an event whose category isn't found passes undefined to
    // `tileColors`, which falls back to the default colours.
    return isLoaded() ? tileColors(rows().find(({ id }) => id === this.event().category_id)) : null;
  });
}
