import { Component, computed, inject, input, linkedSignal, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { calendarOutline } from 'ionicons/icons';
import { ToastService } from '@core/feedback/toast.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { format, toDay } from '@core/records/days';
import { LAST_DAY } from '@core/records/plain-days';

addIcons({ calendarOutline });

const FIRST_DAY = '1900-01-01';

/**
 * A date field for forms. It shows the date in the business's format and opens the phone's own calendar, as it is
 * covered by the browser's own date field, which is invisible. Accepts a date or date text, and returns "yyyy-MM-dd".
 */
@Component({
  selector: 'app-date-control',
  imports: [DateTimePipe, IonIcon],
  template: `
    @if (isTyping()) {
      <span class="typed" role="status">{{ typed() }}</span>
    } @else {
      <span class="text" [class.none]="!day()">{{ day() | dateTime }}</span>
      <ion-icon name="calendar-outline" />
    }
    <input
      #field
      type="date"
      [id]="controlId()"
      [attr.aria-label]="label() || null"
      [min]="min()"
      [max]="max() || lastDay"
      [disabled]="disabled()"
      [value]="shown()"
      (change)="isTyping() || accept(field)"
      (keydown)="isTyping.set(true)"
      (keyup)="type(field)"
      (blur)="leave(field)"
      (click)="open(field)"
      (keydown.enter)="open(field)"
    />
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      flex: 1;
      align-items: center;
      justify-content: space-between;
      gap: 8px;
      /* With large text, the label beside it shrinks, so that the icon isn't pushed off the screen. */
      min-width: min-content;
      font-size: 17px;
      line-height: 24px;
    }

    :host(.disabled) {
      opacity: 0.5;
    }

    .none,
    ion-icon {
      color: var(--text-2);
    }

    ion-icon {
      flex: none;
      font-size: 20px;
    }

    /* The placeholder for a missing date never wraps. */
    .none {
      overflow: hidden;
      white-space: nowrap;
    }

    input {
      position: absolute;
      inset: -10px 0;
      width: 100%;
      opacity: 0;
      cursor: pointer;
    }

    /*
     * While typing, the user sees the browser's own field. It may show day and month in a different order from the
     * business's format, so the date is also shown beside it with the name of the month.
     */
    :host(.typing) {
      flex-wrap: wrap;
      justify-content: flex-end;
    }

    :host(.typing) input {
      position: static;
      width: auto;
      opacity: 1;
    }

    .typed {
      color: var(--text-2);
      font-size: 13px;
    }

    input::-webkit-calendar-picker-indicator {
      margin: 0;
      opacity: 0.6;
    }
  `,
  host: { '[class.disabled]': 'disabled()', '[class.typing]': 'isTyping()' },
})
export class DateControl {
  readonly #toast = inject(ToastService);
  readonly model = model<Date | string | null | undefined>(null);
  readonly min = input('');
  readonly max = input('');
  readonly controlId = input('');
  /** Name for screen readers, if there is no visible label. */
  readonly label = input('');
  readonly disabled = input(false);
  /** Without a last day, browsers expect up to six digits for the year. */
  protected readonly lastDay = LAST_DAY;
  protected readonly day = computed(() => toDay(this.model()));
  /**
   * While the user is typing, `model` only changes when they leave the field: 2026 starts as the year 2, and after the
   * 0 of 01 the browser has no date at all.
   */
  protected readonly isTyping = signal(false);
  protected readonly typed = signal('');
  /** The day in the browser's field. A new value of `model` doesn't replace what the user is typing. */
  protected readonly shown = linkedSignal<{ day: string; isTyping: boolean }, string>({
    source: () => ({ day: this.day(), isTyping: this.isTyping() }),
    computation: ({ day, isTyping }, before) => (isTyping && before ? before.value : day),
  });

  protected type(field: HTMLInputElement): void {
    this.isTyping.set(true);
    this.typed.set(field.value >= FIRST_DAY ? format('d MMM yyyy', field.value) : '');
  }

  protected accept(field: HTMLInputElement): void {
    if (!field.value || field.value >= FIRST_DAY) this.model.set(field.value);
    else field.value = this.day();
  }

  protected leave(field: HTMLInputElement): void {
    if (field.validity.badInput || (field.value && field.value < FIRST_DAY)) {
      // Browsers treat an incomplete date as empty, which would delete the previous one. They turn 20261 into the year 261.
      field.value = this.day();
      this.#toast.danger('Please enter a complete date');
    } else if (this.isTyping() && field.value !== this.shown()) this.accept(field);
    this.isTyping.set(false);
  }

  protected open(field: HTMLInputElement): void {
    try {
      field.showPicker();
    } catch {
      // Not all browsers allow this. Phones open their calendar anyway.
    }
  }
}
