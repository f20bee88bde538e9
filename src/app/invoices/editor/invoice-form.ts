import type { ServerRecord } from '@core/data/reply';
import { toDateTime, toDay } from '@core/records/days';
import { addDays } from '@core/records/plain-days';
import { InvoiceConstants, type TaxDeductType } from '../invoice.constants';
import { type InvoiceLine, sumsOf, toStoredLine } from '../invoice-line';
import { InvoiceModel } from '../invoice.model';
import type { InvoiceSettingsModel } from '../invoice-settings.model';

const { SEND_EMAIL_NOW, SEND_EMAIL_SCHEDULE, TAX_DEDUCT_TYPE_NO_TAX } = InvoiceConstants;

/** How the business's new invoices show their tax. */
export const usualTax = ({ include_tax, tax_deduct_type }: InvoiceSettingsModel): TaxDeductType => {
  if (!include_tax) return TAX_DEDUCT_TYPE_NO_TAX;
  return tax_deduct_type === 'exclusive' ? 'exclusive' : 'inclusive';
};

/** When the business wants a new invoice paid; nothing where it has no usual term. */
export const usualDueDay = (settings: InvoiceSettingsModel, issued: InvoiceModel['date']) =>
  settings.include_invoice_default_due_date && toDay(issued)
    ? addDays(toDay(issued), settings.invoice_default_due_date)
    : undefined;

export const isScheduled = ({ email_to_client, email_option }: InvoiceModel): boolean =>
  email_to_client && email_option === SEND_EMAIL_SCHEDULE;

export const faults = (invoice: InvoiceModel) => ({
  date: !toDay(invoice.date) && 'Please enter the issue date',
  time:
    isScheduled(invoice) &&
    !toDateTime(invoice.scheduletime ?? '') &&
    'Please enter the time of the email as in "2026-03-31 09:00"',
});

const chargesOf = (lines: readonly InvoiceLine[]) =>
  lines.map(({ id, type, description, original_cost }) => ({ id, type, description, charge: original_cost }));

/** The invoice as it is stored. */
export function toSave(invoice: InvoiceModel, lines: readonly InvoiceLine[], forCompany: boolean) {
  const { id, client_id, invoiceDateTime, due_date, reference, email_to_client, note } = invoice;
  return {
    client_id,
    invoice_date: invoiceDateTime,
    due_date: toDay(due_date),
    reference,
    email_to_client,
    email_option: isScheduled(invoice) ? SEND_EMAIL_SCHEDULE : SEND_EMAIL_NOW,
    tax_deduct_type: invoice.tax_deduct_type,
    scheduletime: isScheduled(invoice) ? toDateTime(invoice.scheduletime ?? '') : null,
    message: note,
    invoice_charges: chargesOf(lines),
    ...(id && { invoice_id: id, tax_rate: invoice.tax_rate }),
    enable_business_name: forCompany,
  };
}

/** What the service needs to write it as it would go out. */
export function toPreview(
  invoice: InvoiceModel,
  lines: readonly InvoiceLine[],
  forCompany: boolean,
): ServerRecord {
  const { id, client_id, originDate, due_date, reference, is_sent_mail, tax_deduct_type, note } = invoice;
  return {
    cid: client_id,
    invoice_date: originDate,
    due_date: toDay(due_date),
    reference,
    email_to_client: is_sent_mail,
    email_option: SEND_EMAIL_NOW,
    enable_business_name: forCompany,
    tax_deduct_type,
    scheduletime: null,
    business_data_value: null,
    business_data_name: null,
    message: note,
    invoice_charges: chargesOf(lines),
    ...(id && { invoice_id: id, tax_rate: invoice.tax_rate }),
  };
}

/** The invoice as it stands after it was saved. */
export const asSaved = (invoice: InvoiceModel, lines: readonly InvoiceLine[]): InvoiceModel =>
  new InvoiceModel({
    ...invoice,
    // Another total may be paid no more, or by now.
    status: undefined,
    listitem: lines.map(toStoredLine),
    total: sumsOf(lines, invoice.tax_deduct_type, 0).total,
  });
