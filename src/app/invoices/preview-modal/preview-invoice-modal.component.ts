/*
 * Displays the invoice sheet that it is given, and requests nothing itself. The address line is
 * computed from the sheet, so it follows if another one is passed in.
 */
import { Component, computed, input, signal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafePipe } from '@core/pipes/safe.pipe';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { type InvoiceSheet, addressText } from './invoice-sheet';

/** Shows the preview of an unsaved invoice. */
@Component({
  selector: 'app-preview-invoice-modal',
  imports: [ModalFrameComponent, PlainDirective, SafePipe],
  templateUrl: './preview-invoice-modal.component.html',
  styleUrls: ['../paper.css', './preview-invoice-modal.component.css'],
})
export class PreviewInvoiceModal {
  readonly handle = injectModal();
  readonly data = input.required<InvoiceSheet>();
  /**
   * May be undefined as well as null, so the template can't rely on a client.
   */
  readonly client = input<ClientModel | null>();

  /**
   * Empty if the sheet has no address, as addressText leaves out missing parts.
   */
  protected readonly address = computed(() => addressText(this.data()));
  protected readonly hasLogo = signal(true);
}
