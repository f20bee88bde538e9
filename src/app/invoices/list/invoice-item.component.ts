/*
 * Renders one invoice as a row and emits `open` when its title is pressed; what happens then is up
 * to the parent. `isClientApp` selects between two views: clients see an amount paid below the
 * total, while the business gets a coloured status badge there and the email status and payment in
 * a separate line.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { InvoiceModel } from '../invoice.model';

addIcons({ chevronForward });

/** A row of a list of invoices. The business also sees whether the invoice was paid and emailed. */
@Component({
  selector: 'app-invoice-item',
  imports: [IonIcon, PlainDirective, PricePipe],
  template: `
    @let row = invoice();
    <div class="row-body">
      <button
        type="button"
        class="row-title row-opener"
        [plain]="'Invoice #' + number()"
        (click)="open.emit()"
      ></button>
      <div class="row-text parts">
        @if (row.shownDate) {
          <span>{{ row.shownDate }}</span>
        }
        <span class="name" [plain]="row.client_name"></span>
      </div>
      @if (!isClientApp() && (isEmailed() || row.paid > 0)) {
        <div class="row-text parts">
          @if (isEmailed()) {
            <span class="mailed">{{ row.email_status }}</span>
          }
          @if (row.paid > 0) {
            <span>{{ row.paid | price }} paid</span>
          }
        </div>
      }
    </div>
    <div class="money">
      <span class="amount">{{ row.total | price }}</span>
      @if (isClientApp()) {
        @if (row.paid > 0) {
          <small>{{ row.paid | price }} paid</small>
        }
      } @else if (row.status) {
        <span class="badge" [class]="row.isPaid ? 'green' : row.isPartiallyPaid ? 'blue' : 'orange'">{{
          row.status
        }}</span>
      }
    </div>
    <ion-icon class="row-icon" name="chevron-forward" />
  `,
  styles: `
    .name {
      color: var(--text);
    }

    .mailed {
      color: var(--green-ink);
    }
  `,
  styleUrl: '../../core/ui/record-row.css',
  host: { class: 'row plain' },
})
export class InvoiceItemComponent {
  readonly invoice = input.required<InvoiceModel>();
  readonly isClientApp = input(false);
  readonly open = output<void>();

  /**
   * Clients see `number`, or the id if there is none, while the business sees the id after its
   * prefix. With id 12, number 5 and prefix "A-", a client sees 5 and the business sees A-12.
   */
  protected readonly number = computed(() => {
    const { id, number, prefix_id } = this.invoice();
    return this.isClientApp() ? (number ?? id) : `${prefix_id ?? ''}${id}`;
  });
  /**
   * A missing status is treated like `NOT_EMAILED`, so the template shows no email status in
   * either case.
   */
  protected readonly isEmailed = computed(() => {
    const { email_status } = this.invoice();
    return Boolean(email_status) && email_status !== InvoiceModel.NOT_EMAILED;
  });
}
