import { invoiceSums } from '../../src/app/invoices/invoice-tax.ts';
import type { Context } from '../core/context.ts';
import { dayText } from '../core/dates.ts';
import { addressOf, payerOf } from '../finances/former-clients.ts';
import { stateOf } from '../finances/invoice-record.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { hasFailed } from '../finances/ledger.ts';
import { invoiceSettings, issuerOf, sellerFor } from '../settings/invoicing.ts';
import { paidOf, usedPayments } from './used-payments.ts';

/**
 * Says for `sellerFor` since when an invoice has kept the business's details: since it was last emailed, or else first paid,
 * or saved after that. Undefined if it was neither.
 */
export function issuedAt(context: Context, invoice: Invoice & { readonly id?: string }): number | undefined {
  const { is_sent_mail, id, saved = Number(id), sent = saved } = invoice;
  if (is_sent_mail) return Math.max(sent, saved);
  const payment = usedPayments(context, invoice).find((used) => !hasFailed(used));
  return payment && Math.max(saved, Number(payment.id));
}

/**
 * The content of an invoice for pages, PDF files and previews. Call `withCurrentItems` first if it is stored.
 */
export function documentOf(context: Context, invoice: Invoice & { readonly id?: string }) {
  const settings = invoiceSettings(context);
  const client = payerOf(context, invoice.client_id);
  const sums = invoiceSums(
    invoice.lines.map(({ charge }) => charge),
    invoice.tax_deduct_type,
    invoice.tax_rate,
  );
  const { paid, pending, due } = paidOf(context, invoice);
  const issued = issuedAt(context, invoice);
  const isTaxed = invoice.tax_deduct_type !== 'none' && invoice.tax_rate > 0;
  // A business can leave the name empty.
  const taxName = isTaxed ? invoice.tax_name || 'tax' : '';
  return {
    number: `${invoice.prefix}${invoice.number}`,
    ...(issued === undefined ? issuerOf(context) : sellerFor(context, issued)),
    billTo: invoice.bill_to,
    clientAddress: client && settings.include_client_addr ? addressOf(client) : '',
    clientEmail: context.clients.find(invoice.client_id)?.email ?? '',
    date: dayText(invoice.date),
    dueDate: dayText(invoice.due_date),
    reference: invoice.reference,
    message: invoice.message,
    lines: invoice.lines.map(({ description }, index) => ({ description, amount: sums.shown[index] ?? 0 })),
    title: taxName ? 'Tax Invoice' : 'Invoice',
    taxName,
    taxText: taxName && `${invoice.tax_deduct_type === 'exclusive' ? 'Excludes' : 'Includes'} ${taxName} of`,
    tax: sums.tax,
    total: sums.total,
    paid,
    pending,
    due,
    state: stateOf(invoice.lines, sums.total, paid),
    paymentDetails: settings.include_payment_details ? settings.payment_details : '',
  };
}

export type InvoiceDocument = ReturnType<typeof documentOf>;
