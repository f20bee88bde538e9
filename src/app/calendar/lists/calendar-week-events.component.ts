import { Component, ElementRef, computed, inject, input } from '@angular/core';
import { DateFormats } from '@core/constants/date-formats';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { EventSkeletonListComponent } from '@core/ui/event-skeleton/event-skeleton-list.component';
import type { EventRowLists } from '@app/events/event-row/event-row-lists';
import type { EventModel } from '@app/events/event.model';
import { type Period, daysIn } from '../range/period';
import { EventRowsComponent } from './event-rows.component';

/** Rows needed to fill a screen. */
const SCREEN = 8;

/** The events of a week, grouped by day. */
@Component({
  selector: 'app-calendar-week-events-component',
  imports: [DateTimePipe, EmptyStateComponent, EventRowsComponent, EventSkeletonListComponent],
  template: `
    @if (!isInit()) {
      <app-event-skeleton-list-component />
    } @else {
      @for (group of groups(); track group.day) {
        <section [attr.data-day]="group.day">
          <h2 class="heading">{{ group.day | dateTime: fullDate }}</h2>
          <app-event-rows
            [events]="group.events"
            [lists]="lists()"
            [isClasses]="isClasses()"
            [isFirst]="group.isFirst"
          />
        </section>
      } @empty {
        <app-empty-state [text]="isClasses() ? 'No available classes' : 'No bookings'" />
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }

    :host:has(app-empty-state) {
      height: 100%;
    }

    section:last-of-type {
      padding-bottom: 88px;
    }
  `,
})
export class CalendarWeekEventsComponent {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Null until the settings have loaded. */
  readonly period = input.required<Period | null>();
  /** By day, from a `CalendarRange`. */
  readonly events = input.required<ReadonlyMap<string, readonly EventModel[]>>();
  /** Whether the events have loaded. */
  readonly isInit = input.required<boolean>();
  readonly lists = input.required<EventRowLists>();
  /** For clients: shows bookable classes instead of the business's events. */
  readonly isClasses = input(false);

  protected readonly fullDate = DateFormats.FULL_DATE_PIPE;
  protected readonly groups = computed(() => {
    const period = this.period();
    let above = 0;
    return (period ? daysIn(period) : []).flatMap((day) => {
      const events = this.events().get(day) ?? [];
      const isFirst = above < SCREEN;
      above += events.length;
      return events.length ? [{ day, events, isFirst }] : [];
    });
  });

  /**
   * Scrolls to a day, or to the top if it has no events. Without animation, so that the rows between aren't rendered.
   */
  onScrollToDate(day?: string): void {
    const section = day && this.#element.querySelector(`[data-day="${day}"]`);
    (section || this.#element).scrollIntoView({ block: 'start' });
  }
}
