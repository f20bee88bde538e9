import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney, formatMoney } from '../../src/app/core/records/money.ts';
import { dropFormerBookings } from '../booking-payments/billed-bookings.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag, pick } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { asMarkup } from '../core/words.ts';
import { onAccountOf } from '../finances/account-of.ts';
import { invoices, totalOf } from '../finances/invoice-record.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { ledgerOf, paidItemId, payments } from '../finances/ledger.ts';
import { paidItems } from '../finances/paid-items.ts';
import { currentInvoice, withCurrentItems } from './current-invoice.ts';
import { documentOf } from './document.ts';
import { invoicedBefore, readDraft, requireValid } from './draft.ts';
import type { InvoiceDraft } from './draft.ts';
import { isScheduled, readSendTime, send } from './sending.ts';
import { nextNumber } from './settings.ts';
import { amountOf, fixedPart, invoicesWith, keptPayments, paidOf, usedPayments } from './used-payments.ts';

/** Undefined for a new invoice. */
const editedInvoice = ({ invoice_id }: Fields, context: Context): Stored<Invoice> | undefined =>
  invoice_id ? currentInvoice(context, invoice_id) : undefined;

/** Saves an invoice from the editor. Returns the number of a new one. */
export function saveInvoice(request: Fields, context: Context): object | undefined {
  const before = editedInvoice(request, context);
  const draft = readDraft(request, context, before);
  requireValid(draft, before);
  const alreadyInvoiced = flag(request['bill_again']) ? '' : invoicedBefore(context, draft, before);
  // The app asks the user to confirm this, and then sends the invoice again.
  if (alreadyInvoiced) return { error: markup`Already invoiced: ${alreadyInvoiced}`, already_invoiced: 1 };

  const { isNow, send_at } = readSendTime(request, context);
  linkPayments(context, draft);
  if (before) {
    const changed = changeInvoice(context, before, { ...draft, send_at });
    // If the scheduled time has already passed, send the invoice now. The app itself sends those without a schedule.
    if (isNow && isScheduled(request)) send(context, changed);
    return undefined;
  }
  const numbered = { ...draft, ...nextNumber(context) };
  const invoice = invoices(context).add({ ...numbered, payment_ids: [], is_sent_mail: 0, send_at });
  if (isNow) send(context, invoice);
  return { success: String(invoice.number) };
}

function changeInvoice(
  context: Context,
  before: Stored<Invoice>,
  draft: InvoiceDraft & Pick<Invoice, 'send_at'>,
): Stored<Invoice> {
  const payment_ids = keptPayments(context, before, draft.lines);
  const paid = fixedPart(context, { ...before, lines: draft.lines, payment_ids }, totalOf(before));
  if (paid > totalOf(draft))
    throw refuse(
      `${context.price(paid)} of this invoice has already been paid, so its total can't be lower than that.`,
    );
  const changed = invoices(context).change(before.id, {
    ...draft,
    payment_ids,
    // With another tax rate, what was emailed is outdated.
    ...(draft.tax_rate !== before.tax_rate && { mailed: '' }),
  });
  dropFormerBookings(context, before.lines);
  return changed;
}

/** Links payments to the items of an invoice that they are most likely for, except as much as they may be for open invoices. */
function linkPayments(context: Context, { client_id, lines }: InvoiceDraft): void {
  const open = openInvoices(context, client_id);
  const ledger = ledgerOf(context, client_id);
  const items = paidItems(ledger);
  for (const payment of ledger.payments) {
    const sold_id = items.get(payment.id);
    if (!lines.some(({ item_id }) => item_id && item_id === sold_id)) continue;
    if (paidItemId(payment) === sold_id || invoicesWith(context, payment).length > 0) continue;
    const amount = amountOf(payment);
    const invoice = open.find(({ due, likelyAmounts }) => amount <= due && likelyAmounts.includes(amount));
    if (invoice) invoice.due = addMoney(invoice.due, -amount);
    else payments(context).change(payment.id, { sold_id });
  }
}

/**
 * What is due on a client's open invoices, and the amounts that the client may pay for them: all that is due, the price of a line, or
 * as much as before.
 */
function openInvoices(context: Context, clientId: string) {
  const saved = invoices(context).where(onAccountOf(context, clientId)).map(withCurrentItems(context));
  return saved.flatMap((invoice) => {
    const { due } = paidOf(context, invoice);
    if (due <= 0) return [];
    const parts = usedPayments(context, invoice).map(({ part }) => part);
    return [{ due, likelyAmounts: [due, ...invoice.lines.map(({ charge }) => charge), ...parts] }];
  });
}

/** Shows an invoice as it would be saved. Call this in `preview` of the store, which undoes its writes. */
export function previewInvoice(request: Fields, context: Context): object {
  const before = editedInvoice(request, context);
  const draft = readDraft(request, context, before);
  linkPayments(context, draft);
  const { number, prefix } = before ?? nextNumber(context);
  const document = documentOf(context, {
    is_sent_mail: 0,
    send_at: null,
    ...before,
    ...draft,
    number,
    prefix,
    payment_ids: before ? keptPayments(context, before, draft.lines) : [],
  });
  // The preview shows the currency only once.
  const amount = (value: number) => formatMoney('', value);
  return {
    ...pick(document, 'logo', 'from', 'address', 'phone', 'email', 'registration', 'reference', 'date'),
    invoice: String(number),
    prefix_invoice: prefix,
    bill_to: document.billTo,
    client_invoice_address: { billing_address: markup`${document.clientAddress}` },
    due_date: document.dueDate,
    currency: context.business.currency,
    charges: document.lines.map((line) => ({
      description: asMarkup(line.description),
      charge: markup`${amount(line.amount)}`,
    })),
    message_notes: asMarkup(document.message),
    tax_name: document.taxName,
    tax_text: document.taxText,
    tax: amount(document.tax),
    total: amount(document.total),
    paid_amount: amount(document.paid),
    ...(document.pending && { on_its_way: amount(document.pending) }),
    total_amount_due: amount(document.due),
    payment_details: asMarkup(document.paymentDetails),
  };
}
