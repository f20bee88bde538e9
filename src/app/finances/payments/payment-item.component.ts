/*
 * Shows one payment as a row, with its details, its signed amount and a note on its refund or
 * status. A refund wins over a status, so a refunded payment doesn't show its status text. The
 * refunded sum is named only while part of the payment is left to refund. The row changes nothing
 * itself: a click on the client's name emits `open`, and the parent decides what follows.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { ellipsisVertical, helpCircleOutline } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import type { PaymentModel } from '../payment.model';

addIcons({ ellipsisVertical, helpCircleOutline });

/** A row of the list of payments. */
@Component({
  selector: 'app-payment-item',
  imports: [HelpTipDirective, IonIcon, PlainDirective, PricePipe],
  template: `
    @let row = payment();
    <div class="row-body">
      <button
        type="button"
        class="row-title row-opener"
        [plain]="row.client?.shownName"
        (click)="open.emit()"
      ></button>
      <div class="row-text parts">
        <span>{{ row.dateFormated }}</span>
        <span [plain]="row.category?.name || 'No category'"></span>
      </div>
      <div class="row-text">Type <b [plain]="row.type?.title"></b></div>
      @if (row.notes) {
        <div class="row-text">Notes <b [plain]="row.notes"></b></div>
      }
    </div>
    <div class="money">
      <span class="amount" [class.in]="amount() >= 0 && !row.status" [class.settled]="row.refunded">
        {{ amount() < 0 ? '-' : '+' }}{{ size() | price }}
      </span>
      @if (row.refunded) {
        <small>({{ row.refundableAmount > 0 ? (row.refunded_amount | price) + ' ' : '' }}refunded)</small>
      } @else if (row.status) {
        <small class="state">
          {{ row.statusText }}
          @if (row.status_tooltip; as text) {
            <ion-icon name="help-circle-outline" [helpTip]="text" />
          }
        </small>
      }
    </div>
    <ion-icon class="row-icon" name="ellipsis-vertical" />
  `,
  styleUrls: ['../../core/ui/record-row.css', './payment-item.component.css'],
  host: { class: 'row plain' },
})
export class PaymentItemComponent {
  readonly payment = input.required<PaymentModel>();
  readonly open = output<void>();

  /**
   * A null amount counts as 0 and gets a plus sign. The sign depends on the amount alone, but the
   * `in` class also needs an empty status, so a pending payment of 20 shows "+" without that
   * class.
   */
  protected readonly amount = computed(() => Number(this.payment().amount));
  /**
   * The template prints the sign itself, so the price is formatted without one: -12.5 becomes "-"
   * followed by the price of 12.5.
   */
  protected readonly size = computed(() => Math.abs(this.amount()));
}
