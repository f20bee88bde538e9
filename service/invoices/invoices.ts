import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney, formatMoney } from '../../src/app/core/records/money.ts';
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import { dropFormerBookings } from '../booking-payments/billed-bookings.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { ORIGIN_PLACEHOLDER } from '../core/files.ts';
import { latestFirst } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag, idsOf, pageOf, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { asMarkup } from '../core/words.ts';
import { isAbout, onAccountOf, recordVisibilityTest } from '../finances/account-of.ts';
import { invoices, stateOf, totalOf } from '../finances/invoice-record.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { balanceOf, ledgerOf, payments } from '../finances/ledger.ts';
import { paidItems } from '../finances/paid-items.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { invoiceSettings } from '../settings/invoicing.ts';
import { billableRows, invoiceItems } from './billable.ts';
import {
  amountOf,
  withCurrentItems,
  currentInvoice,
  fixedPart,
  invoiceByNumber,
  invoicesWith,
  keptPayments,
  paidOf,
  contentOf,
  usedPayments,
} from './current-invoice.ts';
import { documentOf } from './document.ts';
import { isScheduled, readSendTime, send, sendDueInvoices } from './sending.ts';
import { nextNumber } from './settings.ts';
import { invoicePdf, viewOf } from './view.ts';
import { invoicedBefore, readDraft, missingItems } from './writing.ts';
import type { InvoiceDraft } from './writing.ts';

const { EMAILED, NOT_EMAILED, OUTDATED, EMAIL_STATES, ITEM_ID_FIELDS } = InvoiceConstants;
const PDF_PATH = '/pts/invoices/downloadinvoicepdf';

const rowWriter = (context: Context) => (invoice: Stored<Invoice>) => {
  const { paid, pending } = paidOf(context, invoice);
  const total = totalOf(invoice);
  const client = context.clients.find(invoice.client_id);
  const { is_sent_mail, mailed } = invoice;
  const isOutdated = is_sent_mail && mailed !== contentOf(invoice);
  const state = stateOf(invoice.lines, total, paid);
  return {
    ...pick(invoice, 'client_id', 'date', 'due_date', 'reference', 'tax_deduct_type'),
    ...(invoice.tax_deduct_type !== 'none' && { tax_rate: invoice.tax_rate }),
    id: String(invoice.number),
    prefix_id: invoice.prefix,
    client_name: client ? fullName(client) : invoice.bill_to,
    total,
    paid,
    on_its_way: pending,
    currency: context.price(0).replace('0.00', ''),
    status: state && EMAIL_STATES[state],
    email_status: !is_sent_mail ? NOT_EMAILED : isOutdated ? OUTDATED : EMAILED,
    is_sent_mail: isOutdated ? 0 : is_sent_mail,
    note: invoice.message,
    email_to_client: invoice.send_at ? 1 : 0,
    email_option: invoice.send_at ? InvoiceConstants.SEND_EMAIL_SCHEDULE : InvoiceConstants.SEND_EMAIL_NOW,
    scheduletime: invoice.send_at,
    listitem: invoice.lines.map(({ type, item_id, description, charge }) => ({
      type,
      description,
      charge,
      [ITEM_ID_FIELDS[type]]: item_id,
    })),
  };
};

function requestedInvoices(request: Fields, context: Context): Stored<Invoice>[] {
  const matchesClients = isAbout(context, new Set(idsOf(request['clients'])));
  const number = text(request['iid']);
  const matchesSearch = (invoice: Stored<Invoice>) =>
    matchesClients(invoice) && (!number || `${invoice.prefix}${invoice.number}`.includes(number));
  const found = latestFirst(invoices(context).where(matchesSearch).filter(recordVisibilityTest(context)));
  // An exact match comes first, as searching for "1" also finds every other number with a 1.
  const isExact = (invoice: Stored<Invoice>) => String(invoice.number) === number;
  return [...found.filter(isExact), ...found.filter((invoice) => !isExact(invoice))];
}

function removeInvoice(context: Context, { id, lines }: Stored<Invoice>): void {
  invoices(context).remove(id);
  dropFormerBookings(context, lines);
}

/** What the client will owe without the invoice, if that changes the balance. Negative for a credit. */
function owingWithout(context: Context, invoice: Stored<Invoice>): object {
  const owing = () => addMoney(-balanceOf(ledgerOf(context, invoice.client_id)));
  const without = context.service.store.preview(() => {
    removeInvoice(context, invoice);
    return owing();
  });
  return without === owing() ? {} : { owing_without: without };
}

/**
 * Links payments recorded by hand to the items of an invoice if the amounts match. Not if the money may be for an open invoice, as
 * the same amount is due on it, or is that of one of its lines or earlier payments.
 */
function matchPayments(context: Context, { client_id, lines }: Pick<Invoice, 'client_id' | 'lines'>): void {
  const saved = invoices(context).where(onAccountOf(context, client_id)).map(withCurrentItems(context));
  const openAmounts = saved.flatMap((invoice) => {
    const parts = usedPayments(context, invoice).map(({ part }) => part);
    const due = addMoney(totalOf(invoice), ...parts.map((part) => -part));
    return due > 0 ? [due, ...parts, ...invoice.lines.map(({ charge }) => charge)] : [];
  });
  const ledger = ledgerOf(context, client_id);
  const items = paidItems(ledger);
  for (const payment of ledger.payments) {
    const sold_id = items.get(payment.id);
    if (!lines.some(({ item_id }) => item_id && item_id === sold_id)) continue;
    const isLinked =
      payment.item_id || payment.sold_id === sold_id || invoicesWith(context, payment).length > 0;
    if (!isLinked && !openAmounts.includes(amountOf(payment)))
      payments(context).change(payment.id, { sold_id });
  }
}

function currentPrefix(context: Context): string {
  const { add_prefix_invoice_number, prefix_invoice_number } = invoiceSettings(context);
  return add_prefix_invoice_number ? prefix_invoice_number : '';
}

function save(request: Fields, context: Context): object | undefined {
  const before = request['invoice_id'] ? currentInvoice(context, request['invoice_id']) : undefined;
  const draft = { ...readDraft(request, context, before), saved: Number(context.service.store.nextId()) };
  if (!draft.lines.length) throw refuse('Please add an item.');
  if (totalOf(draft) < 0) throw refuse("The discount can't be more than the rest of the invoice.");
  const gone = missingItems(draft, before);
  if (gone) throw refuse(markup`${gone} can no longer be billed. Please remove it from the invoice.`);
  const alreadyInvoiced = flag(request['bill_again']) ? '' : invoicedBefore(context, draft, before);
  // The app asks the user to confirm this, and then sends the invoice again.
  if (alreadyInvoiced) return { error: markup`Already invoiced: ${alreadyInvoiced}`, already_invoiced: 1 };
  const { isNow, send_at } = readSendTime(request, context);
  matchPayments(context, draft);
  if (before) {
    const changed = changeInvoice(context, before, { ...draft, send_at });
    // If the scheduled time has already passed, send the invoice now. The app itself sends those without a schedule.
    if (isNow && isScheduled(request)) send(context, changed);
    return undefined;
  }
  const invoice = invoices(context).add({
    ...draft,
    number: nextNumber(context),
    prefix: currentPrefix(context),
    payment_ids: [],
    is_sent_mail: 0,
    send_at,
  });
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

export const invoiceCodes: Area = {
  runScheduled: sendDueInvoices,
  codes: {
    invoice_history: {
      needs: SEES_MONEY,
      get: (request, context) => {
        const [now, write] = [withCurrentItems(context), rowWriter(context)];
        return pageOf(requestedInvoices(request, context), request).map((invoice) => ({
          ...write(now(invoice)),
          ...(String(invoice.number) === request['iid'] && owingWithout(context, invoice)),
        }));
      },
    },
    client_invoices: {
      who: 'client',
      hiddenBy: 'hide_payments',
      get: (request, context) => {
        const mine = requestedInvoices({ ...request, clients: [context.clientId] }, context);
        return pageOf(mine, request)
          .map(withCurrentItems(context))
          .map((invoice) => {
            const [total, { paid }] = [totalOf(invoice), paidOf(context, invoice)];
            return {
              id: String(invoice.number),
              number: `${invoice.prefix}${invoice.number}`,
              client_name: invoice.bill_to,
              invoice_date: invoice.date.slice(0, 10),
              total,
              paid_amount: paid,
              status: stateOf(invoice.lines, total, paid),
              emailed: invoice.is_sent_mail,
            };
          });
      },
    },
    invoice_history_view: {
      who: 'both',
      hiddenBy: 'hide_payments',
      needs: SEES_MONEY,
      get: (request, context) => {
        const document = documentOf(context, currentInvoice(context, request['iid']));
        return { view: viewOf(context, document), status: document.state };
      },
    },
    invoice_preview: {
      needs: SEES_MONEY,
      get: (request, context) => context.service.store.preview(() => preview(request, context)),
    },
    invoice_pdf: {
      who: 'both',
      hiddenBy: 'hide_payments',
      needs: SEES_MONEY,
      get: (request, context) => {
        const { number, prefix } = invoiceByNumber(context, request['iid']);
        const query = new URLSearchParams({ iid: String(number), t: context.token ?? '' });
        const address = `${ORIGIN_PLACEHOLDER}${PDF_PATH}?${query}`;
        const file_name = `Invoice ${prefix}${number}.pdf`;
        return { original_file: address, web_path: address, file_name, extension: 'pdf', filesize: 0 };
      },
    },
    invoice: { needs: SEES_MONEY, set: save },
    delete_invoices: {
      needs: SEES_MONEY,
      set: (request, context) => {
        const gone = idsOf(request['ids']).map((id) => invoiceByNumber(context, id));
        for (const invoice of gone) removeInvoice(context, invoice);
      },
    },
    send_invoices: {
      needs: SEES_MONEY,
      set: (request, context) => ({
        success: true,
        details: idsOf(request['ids']).map((id) => {
          const is_sent = send(context, invoiceByNumber(context, id));
          return { is_sent, status: is_sent ? EMAILED : NOT_EMAILED };
        }),
      }),
    },
    invoice_items: { needs: SEES_MONEY, get: invoiceItems },
    client_invoice_events: { needs: SEES_MONEY, get: billableRows('event') },
    client_invoice_packages: { needs: SEES_MONEY, get: billableRows('package') },
    client_invoice_memberships: { needs: SEES_MONEY, get: billableRows('membership') },
    client_invoice_products: { needs: SEES_MONEY, get: billableRows('product') },
  },
  downloads: {
    [PDF_PATH]: {
      who: 'both',
      hiddenBy: 'hide_payments',
      needs: SEES_MONEY,
      file: (request, context) =>
        invoicePdf(context, documentOf(context, currentInvoice(context, request['iid']))),
    },
  },
};

/** Previews an unsaved invoice. Its writes are undone. */
function preview(request: Fields, context: Context): object {
  const before = request['invoice_id'] ? invoiceByNumber(context, request['invoice_id']) : undefined;
  const draft = readDraft(request, context, before);
  matchPayments(context, draft);
  const document = documentOf(context, {
    ...draft,
    number: before?.number ?? nextNumber(context),
    prefix: '',
    payment_ids: before ? keptPayments(context, before, draft.lines) : [],
    ...(before && pick(before, 'id', 'payment_rests')),
    // Saving it will update the business's details.
    saved: Infinity,
    is_sent_mail: 0,
    send_at: null,
  });
  // The preview shows the currency only once.
  const amount = (value: number) => formatMoney('', value);
  return {
    ...pick(document, 'logo', 'from', 'address', 'phone', 'email', 'registration', 'reference', 'date'),
    invoice: document.number,
    prefix_invoice: before?.prefix ?? currentPrefix(context),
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
