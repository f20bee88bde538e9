/*
 * Draws the text part of a row from an already converted recurring payment. The title is a button
 * that emits `choose` if the row can be opened, and plain text otherwise. Below it come the
 * membership link, one of "(paused)" or "(ended)", the notices, the start date and the term.
 * "(ended)" appears just when the payment isn't paused and has neither a status nor a status text,
 * so a state read from the name takes its place.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircle } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafePipe } from '@core/pipes/safe.pipe';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import type { RecurringPayment } from './recurring-payment';
import { nameOf } from './recurring-schedule';

addIcons({ alertCircle });

/** The name, status, start date and term of a recurring payment in a list. */
@Component({
  selector: 'app-recurring-row-body',
  host: { class: 'row-body' },
  imports: [HelpTipDirective, IonIcon, PlainDirective, SafePipe],
  template: `
    <div class="title">
      @if (row().isFailed) {
        <span helpTip="At least 1 failed payment. Click Edit for more info">
          <ion-icon name="alert-circle" aria-hidden="true" />
        </span>
      }
      @if (isOpenable()) {
        <button type="button" class="row-title row-opener" [plain]="name()" (click)="choose.emit()"></button>
      } @else {
        <div class="row-title" [plain]="name()"></div>
      }
    </div>
    @if (row().linkedText) {
      <div class="row-text">{{ row().linkedText }}</div>
    }
    @if (row().isPaused) {
      <div class="row-text">(paused)</div>
    } @else if (!row().status && !row().paymentStatus) {
      <div class="row-text">(ended)</div>
    }
    @for (notice of notices(); track $index) {
      <div class="row-text" [innerHTML]="notice | safe"></div>
    }
    <div class="row-text">Start date <b [innerHTML]="row().date | safe"></b></div>
    <div class="row-text">Payment term <b [innerHTML]="row().term | safe"></b></div>
  `,
  styles: `
    .title {
      display: flex;
      align-items: center;
    }

    /* Above the row's own button, and large enough for a thumb. */
    .title span {
      z-index: 1;
      flex: none;
      padding: 10px;
      margin: -10px 0 -10px -10px;
      color: var(--danger);
      font-size: 20px;
      line-height: 0;
    }

    .row-title {
      text-align: left;
      -webkit-line-clamp: none;
    }

    .row-text b {
      color: var(--text);
      font-weight: 400;
    }
  `,
})
export class RecurringRowBodyComponent {
  readonly row = input.required<RecurringPayment>();
  /**
   * If false, the title is a `div` without a click handler, so `choose` is not emitted.
   */
  readonly isOpenable = input(true);
  /** A tap anywhere on the row. */
  readonly choose = output();
  /**
   * The row's name is still markup and may end in a stray `</span>`, so it is reduced to text
   * before it is shown.
   */
  protected readonly name = computed(() => nameOf(this.row()));
  /**
   * These texts can contain tags, such as the span around a pause, and are therefore bound as
   * HTML.
   */
  protected readonly notices = computed(() => {
    const { paymentStatus, pause_info_params, willBePausedText } = this.row();
    // Empty and missing texts are dropped, as each remaining entry gets a line of its own.
    return [paymentStatus, pause_info_params?.will_be_paused, willBePausedText].filter(Boolean);
  });
}
