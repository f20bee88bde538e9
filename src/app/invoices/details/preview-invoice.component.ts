/*
 * Shows a stored invoice's markup and, for the business, its payment state and email status above
 * it. `data` carries the markup and the payment state, and `invoice` the email status, so both
 * inputs have to describe the same invoice.
 */
import { Component, inject, input } from '@angular/core';
import { SafePipe } from '@core/pipes/safe.pipe';
import { StorageService } from '@core/session/storage.service';
import { InvoiceModel, InvoicePreviewModel } from '../invoice.model';

/**
 * Keyed by payment state. The value becomes a CSS class of the badge.
 */
const TINTS = { not_paid: 'orange', partially_paid: 'blue', paid: 'green' } as const;

/** A stored invoice, as markup from the service. The business also sees whether it was paid and emailed. */
@Component({
  selector: 'app-preview-invoice',
  imports: [SafePipe],
  template: `
    @let state = data().status;
    @if (!isClientApp && (state || invoice().email_status)) {
      <p class="states">
        @if (state) {
          <span class="badge" [class]="tints[state]">{{ texts[state] }}</span>
        }
        @if (invoice().email_status; as mail) {
          <span class="mail" [class.sent]="invoice().is_sent_mail">{{ mail }}</span>
        }
      </p>
    }
    <!-- Focusable, so that a long invoice can be scrolled by keyboard. -->
    <article class="paper" tabindex="0" aria-label="Invoice" [innerHTML]="data().view | safe"></article>
  `,
  styleUrls: ['../paper.css', './preview-invoice.component.css'],
})
export class PreviewInvoice {
  readonly data = input(new InvoicePreviewModel());
  readonly invoice = input(new InvoiceModel());

  /**
   * Read once when the component is created, so it doesn't follow later changes.
   */
  protected readonly isClientApp = inject(StorageService).isClientApp();
  protected readonly texts = InvoiceModel.EMAIL_STATES;
  protected readonly tints = TINTS;
}
