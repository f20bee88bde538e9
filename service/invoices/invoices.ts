import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney, formatMoney } from '../../src/app/core/records/money.ts';
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import { clientAsked, sightOf } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { dayAsked, timeOf } from '../core/dates.ts';
import { HERE } from '../core/files.ts';
import { latestFirst, recordFor, seen } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag, idsOf, pageOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { invoices, paidOf, stateOf, totalOf } from '../finances/invoice-record.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { payments, received } from '../finances/ledger.ts';
import { titleOf } from '../finances/payment-types.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { send as mail } from '../messaging/send.ts';
import { billableRows, invoiceItems } from './billable.ts';
import { documentOf } from './document.ts';
import { invoiceSettings, nextNumber } from './settings.ts';
import { invoicePdf, viewOf } from './view.ts';
import { billedTwice, draftIn, goneFrom } from './writing.ts';

const { EMAILED, NOT_EMAILED, EMAIL_STATES, ITEM_ID_FIELDS } = InvoiceConstants;
const PDF_PATH = '/pts/invoices/downloadinvoicepdf';

/** The invoice with this number, for who may see its client. */
function numbered(context: Context, number: unknown): Stored<Invoice> {
  const found = invoices(context).where((invoice) => String(invoice.number) === text(number));
  const [invoice] = found;
  if (!invoice) throw refuse('This invoice no longer exists.');
  // As in the list: a client who was removed has left their invoices to those who see everybody.
  if (!sightOf(context)(invoice.client_id)) throw refuse(NOT_ALLOWED);
  return invoice;
}

const written = (context: Context) => (invoice: Stored<Invoice>) => {
  const [total, paid] = [totalOf(invoice), paidOf(context, invoice)];
  const client = context.clients.find(invoice.client_id);
  return {
    id: String(invoice.number),
    prefix_id: invoice.prefix,
    client_id: invoice.client_id,
    client_name: client ? fullName(client) : invoice.bill_to,
    date: invoice.date,
    due_date: invoice.due_date,
    total,
    paid,
    currency: context.price(0).replace('0.00', ''),
    status: EMAIL_STATES[stateOf(total, paid)],
    email_status: invoice.is_sent_mail ? EMAILED : NOT_EMAILED,
    is_sent_mail: invoice.is_sent_mail,
    reference: invoice.reference,
    note: invoice.message,
    tax_deduct_type: invoice.tax_deduct_type,
    tax_rate: invoice.tax_rate,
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

/** Sends it, unless the client has no address. */
function send(context: Context, invoice: Stored<Invoice>): boolean {
  const client = context.clients.find(invoice.client_id);
  const letter = {
    type: 'email',
    subject: `Invoice #${invoice.prefix}${invoice.number} from ${context.business.business_name}`,
    text: markup`Please find attached our invoice of ${context.price(totalOf(invoice))}.`,
  } as const;
  if (!client || !mail(context, client, letter)) return false;
  invoices(context).change(invoice.id, { is_sent_mail: 1, send_at: null });
  return true;
}

/** There is no clock that ticks here: what was to go out goes when somebody looks. */
function sendWhatIsDue(context: Context): void {
  const now = timeOf(context.now);
  for (const invoice of invoices(context).where(({ send_at }) => send_at !== null && send_at <= now))
    if (!send(context, invoice)) invoices(context).change(invoice.id, { send_at: null });
}

function asked(request: Fields, context: Context): Stored<Invoice>[] {
  sendWhatIsDue(context);
  const clients = new Set(idsOf(request['clients']));
  const number = text(request['iid']);
  const isMeant = (invoice: Stored<Invoice>) =>
    (clients.size === 0 || clients.has(invoice.client_id)) &&
    (!number || `${invoice.prefix}${invoice.number}`.includes(number));
  const found = latestFirst(seen(context, invoices).filter(isMeant));
  // Of the many numbers that hold a 1, the first invoice's own comes first.
  const isExact = (invoice: Stored<Invoice>) => String(invoice.number) === number;
  return [...found.filter(isExact), ...found.filter((invoice) => !isExact(invoice))];
}

const isScheduled = (request: Fields) => request['email_option'] === InvoiceConstants.SEND_EMAIL_SCHEDULE;

/** When it is to be sent: nothing, at once or at a time. */
function mailIn(
  request: Fields,
  context: Context,
): { readonly isNow: boolean; readonly send_at: string | null } {
  if (!flag(request['email_to_client'])) return { isNow: false, send_at: null };
  const send_at = isScheduled(request) ? dayAsked(request['scheduletime']) : '';
  if (isScheduled(request) && !send_at) throw refuse('Please enter when the invoice is to be emailed.');
  return send_at > timeOf(context.now) ? { isNow: false, send_at } : { isNow: true, send_at: null };
}

function save(request: Fields, context: Context): object | undefined {
  const before = request['invoice_id'] ? numbered(context, request['invoice_id']) : undefined;
  const draft = draftIn(request, context, before);
  if (!draft.lines.length) throw refuse('Please add an item.');
  const gone = goneFrom(context, draft, before);
  if (gone) throw refuse(markup`${gone} can no longer be billed. Please remove it from the invoice.`);
  const twice = flag(request['bill_again']) ? '' : billedTwice(context, draft, before);
  // The app asks whether that is meant, and sends it again.
  if (twice) return { error: markup`Already invoiced: ${twice}`, already_invoiced: 1 };
  const { isNow, send_at } = mailIn(request, context);
  if (before) {
    const paid = paidOf(context, before);
    // A cancelled session may have left it with less than was paid: the rest of it can be changed all the same.
    if (paid > totalOf(draft) && totalOf(draft) < totalOf(before))
      throw refuse(`${context.price(paid)} has been paid for this invoice already.`);
    const changed = invoices(context).change(before.id, { ...draft, send_at });
    // The app sends by itself what is to go out at once. A time that has passed meanwhile is no reason to send nothing.
    if (isNow && isScheduled(request)) send(context, changed);
    return undefined;
  }
  const { add_prefix_invoice_number, prefix_invoice_number } = invoiceSettings(context);
  const invoice = invoices(context).add({
    ...draft,
    number: nextNumber(context),
    prefix: add_prefix_invoice_number ? prefix_invoice_number : '',
    payment_ids: [],
    is_sent_mail: 0,
    send_at,
  });
  if (isNow) send(context, invoice);
  return { success: String(invoice.number) };
}

const assignedIn = (context: Context) =>
  new Set(
    invoices(context)
      .all()
      .flatMap(({ payment_ids }) => payment_ids),
  );

function assign(request: Fields, context: Context): void {
  const invoice = numbered(context, request['iid']);
  const payment = recordFor(context, payments, request['pid']);
  // The answer to the first request was lost.
  if (invoice.payment_ids.includes(payment.id)) return;
  if (payment.client_id !== invoice.client_id) throw refuse('This payment is from another client.');
  if (assignedIn(context).has(payment.id)) throw refuse('This payment is assigned to an invoice already.');
  const left = addMoney(totalOf(invoice), -paidOf(context, invoice));
  if (received(payment) <= 0) throw refuse('This payment can be assigned once it has come in.');
  if (received(payment) > left) throw refuse('This payment is more than what is owed on the invoice.');
  invoices(context).change(invoice.id, { payment_ids: [...invoice.payment_ids, payment.id] });
}

export const invoiceCodes: Area = {
  codes: {
    [InvoiceConstants.HISTORY_REQUEST]: {
      needs: SEES_MONEY,
      get: (request, context) => pageOf(asked(request, context), request).map(written(context)),
    },
    [InvoiceConstants.CLIENT_HISTORY_REQUEST]: {
      who: 'client',
      get: (request, context) => {
        const mine = asked({ ...request, clients: [context.clientId] }, context);
        return pageOf(mine, request).map((invoice) => {
          const [total, paid] = [totalOf(invoice), paidOf(context, invoice)];
          return {
            id: String(invoice.number),
            number: `${invoice.prefix}${invoice.number}`,
            client_name: invoice.bill_to,
            invoice_date: invoice.date.slice(0, 10),
            total,
            paid_amount: paid,
            status: stateOf(total, paid),
            emailed: invoice.is_sent_mail,
          };
        });
      },
    },
    [InvoiceConstants.GET_PREVIEW_REQUEST]: {
      who: 'both',
      needs: SEES_MONEY,
      get: (request, context) => {
        const document = documentOf(context, numbered(context, request['iid']));
        return { view: viewOf(context, document), status: document.state };
      },
    },
    [InvoiceConstants.GET_INVOICE_PREVIEW_INFO]: { needs: SEES_MONEY, get: preview },
    [InvoiceConstants.GET_INVOICE_PDF_INFO]: {
      who: 'both',
      needs: SEES_MONEY,
      get: (request, context) => {
        const { number, prefix } = numbered(context, request['iid']);
        const query = new URLSearchParams({ iid: String(number), t: context.token ?? '' });
        const address = `${HERE}${PDF_PATH}?${query}`;
        const file_name = `Invoice ${prefix}${number}.pdf`;
        return { original_file: address, web_path: address, file_name, extension: 'pdf', filesize: 0 };
      },
    },
    [InvoiceConstants.INVOICE_REQUEST]: { needs: SEES_MONEY, set: save },
    [InvoiceConstants.DELETE_INVOICE_REQUEST]: {
      needs: SEES_MONEY,
      set: (request, context) => {
        const gone = idsOf(request['ids']).map((id) => numbered(context, id));
        for (const { id } of gone) invoices(context).remove(id);
      },
    },
    [InvoiceConstants.SEND_EMAIL_REQUEST]: {
      needs: SEES_MONEY,
      set: (request, context) => ({
        success: true,
        details: idsOf(request['ids']).map((id) => {
          const is_sent = send(context, numbered(context, id));
          return { is_sent, status: is_sent ? EMAILED : NOT_EMAILED };
        }),
      }),
    },
    [InvoiceConstants.PAYMENTS_REQUEST]: {
      needs: SEES_MONEY,
      get: (request, context) => {
        const { payment_ids } = numbered(context, request['iid']);
        const rows = payment_ids.flatMap((id) => payments(context).find(id) ?? []);
        return pageOf(latestFirst(rows), request).map((payment) => ({
          date: payment.date,
          amount: received(payment),
          type: titleOf(payment.type),
        }));
      },
    },
    [InvoiceConstants.ASSIGN_PAYMENT_REQUEST]: { needs: SEES_MONEY, set: assign },
    invoice_assign_payments: {
      needs: SEES_MONEY,
      get: (request, context) => {
        const { id: clientId } = clientAsked(context, request);
        const assigned = assignedIn(context);
        const free = payments(context).where(
          (payment) => payment.client_id === clientId && received(payment) > 0 && !assigned.has(payment.id),
        );
        return pageOf(latestFirst(free), request).map((payment) => ({
          id: payment.id,
          date: payment.date,
          category_id: payment.category_id,
          type: titleOf(payment.type),
          clients: fullName(context.clients.get(payment.client_id)),
          amount: context.price(received(payment)),
        }));
      },
    },
    [InvoiceConstants.ITEMS_REQUEST]: { needs: SEES_MONEY, get: invoiceItems },
    client_invoice_events: { needs: SEES_MONEY, get: billableRows('event') },
    client_invoice_packages: { needs: SEES_MONEY, get: billableRows('package') },
    client_invoice_memberships: { needs: SEES_MONEY, get: billableRows('membership') },
    client_invoice_products: { needs: SEES_MONEY, get: billableRows('product') },
  },
  downloads: {
    [PDF_PATH]: {
      who: 'both',
      needs: SEES_MONEY,
      file: (request, context) => invoicePdf(context, documentOf(context, numbered(context, request['iid']))),
    },
  },
};

/** An invoice that is still being written, as it would go out. */
function preview(request: Fields, context: Context): object {
  const before = request['invoice_id'] ? numbered(context, request['invoice_id']) : undefined;
  const { add_prefix_invoice_number, prefix_invoice_number, ...settings } = invoiceSettings(context);
  const document = documentOf(context, {
    ...draftIn(request, context, before),
    number:
      before?.number ?? Math.max(settings.invoice_personal_id_start, settings.invoice_personal_id_minimal),
    prefix: '',
    payment_ids: before?.payment_ids ?? [],
    is_sent_mail: 0,
    send_at: null,
  });
  // The sheet names the currency once.
  const amount = (value: number) => formatMoney('', value);
  return {
    invoice: document.number,
    prefix_invoice: before?.prefix ?? (add_prefix_invoice_number ? prefix_invoice_number : ''),
    logo: document.logo,
    from: document.from,
    address: document.address,
    phone: document.phone,
    email: document.email,
    bill_to: document.billTo,
    client_invoice_address: { billing_address: markup`${document.clientAddress}` },
    date: document.date,
    due_date: document.dueDate,
    currency: context.business.currency,
    charges: document.lines.map((line) => ({
      description: markup`${line.description}`,
      charge: markup`${amount(line.amount)}`,
    })),
    message_notes: markup`${document.message}`,
    tax_name: document.taxText ? settings.tax_name : '',
    tax_text: document.taxText,
    tax: amount(document.tax),
    total: amount(document.total),
    paid_amount: amount(document.paid),
    total_amount_due: amount(document.due),
    payment_details: document.paymentDetails,
  };
}
