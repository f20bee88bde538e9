import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  Injector,
  TemplateRef,
  afterNextRender,
  afterRenderEffect,
  computed,
  contentChild,
  inject,
  input,
  signal,
} from '@angular/core';
import { DateFormats } from '@core/constants/date-formats';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { type DateValue, trainingDay, toDay } from '@core/records/days';
import { compare } from '@core/records/objects';

/** How many days `startsAtEnd` shows at first, and adds each time. */
const DAYS_AT_END = 40;

/**
 * The rows of an `app-list-frame`, grouped by day. The template inside draws a row:
 *
 *   <app-day-list [rows]="events()" [dateOf]="startOf"><ng-template let-event>…</ng-template></app-day-list>
 *
 * Rows of the same day keep their order. Rows without a date come last, under the heading `undated` if it is given.
 * When the list is loaded again, its elements are reused, as the user may be touching one.
 */
@Component({
  selector: 'app-day-list',
  imports: [DateTimePipe, NgTemplateOutlet],
  template: `
    @if (hasEarlier()) {
      <button type="button" class="text-button" (click)="showEarlier()">Show earlier days</button>
    }
    @for (group of shownGroups(); track group.day) {
      <section [class.lined]="headings() === 'none'">
        @if (!group.day) {
          @if (undated()) {
            <h2 class="heading">{{ undated() }}</h2>
          }
        } @else if (headings() === 'weekday') {
          <h2 class="heading">{{ group.day | dateTime: weekday }}</h2>
        } @else if (headings() === 'date') {
          <h2 class="heading">
            {{ group.day | dateTime }}
            @if (group.day === today()) {
              <span class="badge purple">Today</span>
            }
          </h2>
        }
        @for (row of group.rows; track idOf(row)) {
          <ng-container [ngTemplateOutlet]="template()" [ngTemplateOutletContext]="{ $implicit: row }" />
        }
      </section>
    }
  `,
  styles: `
    /* As an inline element, the list would move under the user's finger when more rows load. */
    :host {
      display: block;
    }

    .text-button {
      margin-left: var(--side);
    }

    .badge {
      margin-left: 4px;
      vertical-align: 2px;
    }

    section:first-child > .heading {
      margin-top: 16px;
    }

    /* For rows that show their date themselves: there is a line between days, but not between the rows of a day. */
    .lined {
      position: relative;
      padding: 6px 0;
    }

    .lined + .lined::before {
      position: absolute;
      top: 0;
      right: 0;
      left: var(--side);
      height: var(--hairline);
      background: var(--line);
      content: '';
    }

    .lined > ::ng-deep .row::before {
      content: none;
    }
  `,
})
export class DayListComponent<T extends object> {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly #shownDays = signal(DAYS_AT_END);

  readonly rows = input.required<readonly T[]>();
  readonly dateOf = input.required<(row: T) => DateValue>();
  readonly isLatestFirst = input(false);
  /** "10 March, Tuesday"; the date in the business's format, with a badge for today's workouts and meals; or no headings. */
  readonly headings = input<'weekday' | 'date' | 'none'>('weekday');
  readonly undated = input('');
  /** For past days: scrolls to the latest ones, which are needed most but come last. `rows` must be complete. */
  readonly startsAtEnd = input(false);
  protected readonly template = contentChild.required<TemplateRef<{ $implicit: T }>>(TemplateRef);
  protected readonly today = trainingDay;
  protected readonly weekday = DateFormats.FULL_DATE_PIPE;

  protected readonly groups = computed(() => {
    const days = new Map<string, T[]>();
    for (const row of this.rows()) {
      const day = toDay(this.dateOf()(row));
      const others = days.get(day);
      if (others) others.push(row);
      else days.set(day, [row]);
    }
    const direction = this.isLatestFirst() ? -1 : 1;
    return [...days]
      .map(([day, rows]) => ({ day, rows }))
      .sort((a, b) => Number(!a.day) - Number(!b.day) || direction * compare(a.day, b.day));
  });

  /** Drawing all past days could take seconds. */
  protected readonly shownGroups = computed(() =>
    this.startsAtEnd() ? this.groups().slice(-this.#shownDays()) : this.groups(),
  );
  protected readonly hasEarlier = computed(() => this.shownGroups().length < this.groups().length);

  constructor() {
    const isAtEnd = computed(() => this.startsAtEnd() && this.rows().length > 0);
    afterRenderEffect(() => {
      if (isAtEnd()) this.#scroller?.scrollTo(0, this.#scroller.scrollHeight);
    });
  }

  /** Adds earlier days, and keeps the visible ones where they are. */
  protected showEarlier(): void {
    const scroller = this.#scroller;
    const { scrollHeight = 0, scrollTop = 0 } = scroller ?? {};
    this.#shownDays.update((days) => days + DAYS_AT_END);
    const restore = () => scroller?.scrollTo(0, scroller.scrollHeight - scrollHeight + scrollTop);
    afterNextRender(restore, { injector: this.#injector });
  }

  get #scroller(): Element | null | undefined {
    return this.#element.closest('ion-content')?.shadowRoot?.querySelector('[part=scroll]');
  }

  protected idOf(row: T): unknown {
    const { key, id } = row as { readonly key?: unknown; readonly id?: unknown };
    return key ?? id ?? row;
  }
}
