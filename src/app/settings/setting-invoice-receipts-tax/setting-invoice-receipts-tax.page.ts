/*
 * Loads the invoice settings into an editable record, shows them on two tabs and saves the
 * changes. The page supplies `read` and `write` to `RecordPage`, and `setting` links the fields of
 * the record to the form. Before anything is sent, `write` checks the typed amounts in the tax
 * section. The reply then passes through `withSuccess`, so that a bare `true` reaches the saving
 * code as a successful record.
 */
import { Component, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { lastValueFrom, map } from 'rxjs';
import { nonEmptyRecord } from '@core/data/read-reply';
import { type Reply, stripData } from '@core/data/reply';
import { RecordPage } from '@core/page/record-page';
import { fields } from '@core/records/fields';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { FORM } from '@core/ui/form';
import { RecordFrameComponent } from '@core/ui/record-frame/record-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { InvoiceSettingsModel } from '@app/invoices/invoice-settings.model';
import { InvoiceService } from '@app/invoices/invoice.service';

const { BUSINESS_NAME, EXCLUSIVE, FIRST_LAST, INCLUSIVE } = InvoiceSettingsModel;

/** The contents of invoices and receipts, and the tax. */
@Component({
  selector: 'app-setting-invoice-receipts-tax',
  imports: [FORM, RecordFrameComponent, SegmentComponent],
  templateUrl: './setting-invoice-receipts-tax.page.html',
})
export default class SettingInvoiceReceiptsTaxPage extends RecordPage<InvoiceSettingsModel> {
  readonly #amounts = inject(TypedAmounts);
  readonly #invoices = inject(InvoiceService);

  readonly name = 'invoice settings';
  protected readonly frame = viewChild.required(RecordFrameComponent);
  /**
   * The query is required, so reading it throws if the element isn't rendered. `write` reads it
   * whichever tab is open, so the taxes must stay in the DOM while the other tab is shown.
   */
  protected readonly taxes = viewChild.required<ElementRef<HTMLElement>>('taxes');
  protected readonly emptyRecord = new InvoiceSettingsModel({});
  /**
   * Must stay above `rows`, whose initializer reads these fields.
   */
  protected readonly setting = fields(this.record);

  protected readonly tab = signal<string | null>('INVOICE_RECEIPT_TAB');
  protected readonly tabs = [
    { key: 'INVOICE_RECEIPT_TAB', title: 'Invoice & Receipt settings' },
    { key: 'TAX_TAB', title: 'Taxes' },
  ];
  protected readonly names = [
    { key: FIRST_LAST, title: 'First & Last name' },
    { key: BUSINESS_NAME, title: 'Business name' },
  ];
  protected readonly taxTypes = [
    { key: INCLUSIVE, title: 'Inclusive' },
    { key: EXCLUSIVE, title: 'Exclusive' },
  ];
  /**
   * `isOn` holds the field itself and not its current value, so each row stays linked to the
   * record.
   */
  protected readonly rows = [
    { before: 'Display your', what: 'business logo', isOn: this.setting.show_logo },
    { before: 'Include your', what: 'email address', isOn: this.setting.include_email },
    { before: 'Include your', what: 'phone number', isOn: this.setting.include_phone },
    { before: 'Include your', what: 'business address', isOn: this.setting.include_addr },
    { before: 'Include your', what: "client's address", isOn: this.setting.include_client_addr },
  ];

  protected async read(): Promise<InvoiceSettingsModel> {
    return new InvoiceSettingsModel(nonEmptyRecord(await lastValueFrom(this.#invoices.getSettings())));
  }

  protected async write(settings: InvoiceSettingsModel): Promise<unknown> {
    // The footer only checks the open tab.
    if (!this.#amounts.areValid(this.taxes().nativeElement)) {
      // The wrong amount may be on the closed tab, so that tab is opened. Returning null ends the
      // save without a request.
      this.tab.set('TAX_TAB');
      return null;
    }
    return this.storeChanges(settings, {
      // Sends the settings that `storeChanges` hands over, which need not be the ones passed to
      // `write`.
      send: (latest) => this.#invoices.saveSettings(latest).pipe(map(withSuccess)),
      ok: 'Changes saved successfully',
      ignoresServiceText: true,
    });
  }
}

/** For these settings, the service confirms a save with `true` instead of a record. */
function withSuccess(reply: Reply): Reply {
  // Compared strictly with `true`, so that a reply with any other payload is passed on unchanged.
  const isSaved = stripData<unknown>(reply, reply.message) === true;
  // The reply is copied, and the new result uses the same key as the lookup above. With the
  // message `saved`, a payload of `true` becomes `{ saved: { success: true } }`.
  return isSaved ? { ...reply, result: { [String(reply.message)]: { success: true } } } : reply;
}
