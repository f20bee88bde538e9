import { Component, computed, inject, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { calendarOutline } from 'ionicons/icons';
import { ToastService } from '@core/feedback/toast.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { format, toDay } from '@core/records/days';

addIcons({ calendarOutline });

const FIRST_DAY = '1900-01-01';

/**
 * A day, shown in the business's own format and picked with the phone's own calendar, which lies transparent over the
 * text. It takes any date or date text and gives back "yyyy-MM-dd".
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
      [max]="max()"
      [disabled]="disabled()"
      [value]="day()"
      (change)="isTyping() || take(field)"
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
      /* Large letters take from the words beside it rather than push the sign over the edge. */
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

    /* Only the place of a day: it never takes a second line. */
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
     * Who types sees the browser's own field. Its order may be another one than the business's, so the month stands beside it
     * by name.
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
  /** Its name where no words stand beside it. */
  readonly label = input('');
  readonly disabled = input(false);
  protected readonly day = computed(() => toDay(this.model()));
  /**
   * A day counts once it is typed as a whole: the year 2026 begins as the year 2, and the 0 of 01 already leaves the browser's
   * field without a day.
   */
  protected readonly isTyping = signal(false);
  protected readonly typed = signal('');

  protected type(field: HTMLInputElement): void {
    this.isTyping.set(true);
    this.typed.set(field.value >= FIRST_DAY ? format('d MMM yyyy', field.value) : '');
  }

  protected take(field: HTMLInputElement): void {
    if (!field.value || field.value >= FIRST_DAY) this.model.set(field.value);
    else field.value = this.day();
  }

  protected leave(field: HTMLInputElement): void {
    if (field.validity.badInput) {
      // Half of a date counts as none for the browser: the day from before would be gone.
      field.value = this.day();
      this.#toast.danger("The date isn't complete");
    } else if (this.isTyping() && field.value !== this.day()) this.take(field);
    this.isTyping.set(false);
  }

  protected open(field: HTMLInputElement): void {
    try {
      field.showPicker();
    } catch {
      // Phones open their calendar by themselves.
    }
  }
}
