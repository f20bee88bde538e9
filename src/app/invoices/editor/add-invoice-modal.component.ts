import { Component, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { InvoiceModel } from '../invoice.model';

/** What has become of the invoice; nothing when the editor was left. */
export interface InvoiceSaved {
  readonly role: 'added' | 'updated';
  readonly id: string;
  /** As it was saved, with its new lines and total. */
  readonly invoice?: InvoiceModel;
}

/** Bills a client, or changes an invoice. */
@Component({
  selector: 'app-add-invoice-modal',
  imports: [ModalFrameComponent],
  template: `<app-modal-frame title="New invoice" />`,
})
export class AddInvoiceModal {
  readonly handle = injectModal<InvoiceSaved>();
  readonly _invoice = input(new InvoiceModel());
  readonly client = input<ClientModel>();
  readonly allowSelectClient = input(false);
}
