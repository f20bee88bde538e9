/*
 * Supplies the defaults of a new invoice, finds errors in an edited one, and builds the data to
 * preview or save it. The invoice and its lines are passed separately, because the lines being
 * edited only become part of the model again in asSaved. That function can add up the total with a
 * rate of 0, as prices already include tax. toSave doesn't call errorsIn, so a caller has to check
 * the errors first.
 */
import type { ServerRecord } from '@core/data/reply';
import { type DateValue, toDateTime, toDay } from '@core/records/days';
import { addDays } from '@core/records/plain-days';
import { InvoiceConstants, type TaxDeductType } from '../invoice.constants';
import { type InvoiceLine, sumsOf, toStoredLine } from '../invoice-line';
import { InvoiceModel } from '../invoice.model';
import type { InvoiceSettingsModel } from '../invoice-settings.model';

const { SEND_EMAIL_NOW, SEND_EMAIL_SCHEDULE, TAX_DEDUCT_TYPE_NO_TAX } = InvoiceConstants;

/**
 * Without tax in the settings, the stored type is ignored. Otherwise, a missing or unknown type
 * counts as inclusive.
 */
export const defaultTax = ({ include_tax, tax_deduct_type }: InvoiceSettingsModel): TaxDeductType => {
  if (!include_tax) return TAX_DEDUCT_TYPE_NO_TAX;
  return tax_deduct_type === 'exclusive' ? 'exclusive' : 'inclusive';
};

/** The due date of a new invoice: the next day if the business has no default payment term. */
export const defaultDueDate = (settings: InvoiceSettingsModel, issued: InvoiceModel['date']) =>
  toDay(issued) &&
  addDays(toDay(issued), settings.include_invoice_default_due_date ? settings.invoice_default_due_date : 1);

/** Choosing the original day again keeps its time, so that it doesn't count as a change. */
export const issueDate = (day: DateValue, original: InvoiceModel['date']): InvoiceModel['date'] =>
  toDay(day) === toDay(original) ? original : toDay(day);

/**
 * The option can stay "scheduled" after emailing is switched off, so both fields have to be
 * checked before the time is used.
 */
export const isScheduled = ({ email_to_client, email_option }: InvoiceModel): boolean =>
  email_to_client && email_option === SEND_EMAIL_SCHEDULE;

/**
 * Each field holds a message, or false if there is no error. The time is only checked for a
 * scheduled email, so a leftover unreadable time doesn't block saving.
 */
export const errorsIn = (invoice: InvoiceModel) => ({
  date: !toDay(invoice.date) && 'Please enter the issue date',
  time:
    isScheduled(invoice) &&
    !toDateTime(invoice.scheduletime ?? '') &&
    'Please enter when to email the invoice, for example "2026-03-31 09:00"',
});

/**
 * Leaves out the key, which only the editor uses. The charge is the price including tax, even if
 * the invoice shows its lines without tax.
 */
const chargesOf = (lines: readonly InvoiceLine[]) =>
  lines.map(({ id, type, description, original_cost }) => ({ id, type, description, charge: original_cost }));

/** The request fields to save an invoice. */
export function toSave(invoice: InvoiceModel, lines: readonly InvoiceLine[], forCompany: boolean) {
  // invoiceDateTime is a getter that derives the issue date with a time from the date field. The
  // id decides below whether invoice_id and tax_rate are sent: for a new invoice, spreading
  // undefined adds neither.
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

/** The request fields to preview an invoice. */
export function toPreview(
  invoice: InvoiceModel,
  lines: readonly InvoiceLine[],
  forCompany: boolean,
): ServerRecord {
  // originDate is the issue date without its time, unlike the value sent by toSave. A preview also
  // ignores any schedule.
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

/** The invoice after it was saved with these lines. */
export const asSaved = (invoice: InvoiceModel, lines: readonly InvoiceLine[]): InvoiceModel =>
  new InvoiceModel({
    ...invoice,
    // The status may no longer fit the new total.
    status: undefined,
    listitem: lines.map(toStoredLine),
    total: sumsOf(lines, invoice.tax_deduct_type, 0).total,
  });
