import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney, formatMoney } from '../../src/app/core/records/money.ts';
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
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
import { invoices, stateOf, totalOf } from '../finances/invoice-record.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { balanceOf, ledgerOf } from '../finances/ledger.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { recordVisibilityTest, isAbout } from '../finances/whose-money.ts';
import { billableRows, invoiceItems } from './billable.ts';
import { withCurrentItems, invoiceNow, numbered, paidOf, wordingOf } from './current-invoice.ts';
import { documentOf } from './document.ts';
import { isScheduled, mailIn, send, sendWhatIsDue } from './sending.ts';
import { invoiceSettings } from '../settings/invoicing.ts';
import { nextNumber } from './settings.ts';
import { invoicePdf, viewOf } from './view.ts';
import { billedTwice, draftIn, goneFrom } from './writing.ts';

const { EMAILED, NOT_EMAILED, OUTDATED, EMAIL_STATES, ITEM_ID_FIELDS } = InvoiceConstants;
const PDF_PATH = '/pts/invoices/downloadinvoicepdf';

const written = (context: Context) => (invoice: Stored<Invoice>) => {
  const { paid, coming } = paidOf(context, invoice);
  const total = totalOf(invoice);
  const client = context.clients.find(invoice.client_id);
  const { is_sent_mail, mailed } = invoice;
  const isOutdated = is_sent_mail && mailed !== wordingOf(invoice);
  const state = stateOf(invoice.lines, total, paid);
  return {
    ...pick(invoice, 'client_id', 'date', 'due_date', 'reference', 'tax_deduct_type', 'tax_rate'),
    id: String(invoice.number),
    prefix_id: invoice.prefix,
    client_name: client ? fullName(client) : invoice.bill_to,
    total,
    paid,
    on_its_way: coming,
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

function asked(request: Fields, context: Context): Stored<Invoice>[] {
  const isTheirs = isAbout(context, new Set(idsOf(request['clients'])));
  const number = text(request['iid']);
  const isMeant = (invoice: Stored<Invoice>) =>
    isTheirs(invoice) && (!number || `${invoice.prefix}${invoice.number}`.includes(number));
  const found = latestFirst(invoices(context).where(isMeant).filter(recordVisibilityTest(context)));
  // Of the many numbers that hold a 1, the first invoice's own comes first.
  const isExact = (invoice: Stored<Invoice>) => String(invoice.number) === number;
  return [...found.filter(isExact), ...found.filter((invoice) => !isExact(invoice))];
}

/** What the client owes once it is removed, where that makes a difference; below 0 for a credit. */
function owingWithout(context: Context, { id, client_id }: Stored<Invoice>): object {
  const owing = () => addMoney(-balanceOf(ledgerOf(context, client_id)));
  const without = context.service.store.preview(() => {
    invoices(context).remove(id);
    return owing();
  });
  return without === owing() ? {} : { owing_without: without };
}

function save(request: Fields, context: Context): object | undefined {
  const before = request['invoice_id'] ? invoiceNow(context, request['invoice_id']) : undefined;
  const draft = { ...draftIn(request, context, before), saved: Number(context.service.store.nextId()) };
  if (!draft.lines.length) throw refuse('Please add an item.');
  if (totalOf(draft) < 0) throw refuse('The discount is more than the rest of the invoice.');
  const gone = goneFrom(draft, before);
  if (gone) throw refuse(markup`${gone} can no longer be billed. Please remove it from the invoice.`);
  const twice = flag(request['bill_again']) ? '' : billedTwice(context, draft, before);
  // The app asks whether that is meant, and sends it again.
  if (twice) return { error: markup`Already invoiced: ${twice}`, already_invoiced: 1 };
  const { isNow, send_at } = mailIn(request, context);
  if (before) {
    const { paid } = paidOf(context, before);
    // A cancelled session may have left it with less than was paid: the rest of it can be changed all the same.
    if (paid > totalOf(draft) && totalOf(draft) < totalOf(before))
      throw refuse(`${context.price(paid)} has been paid for this invoice already.`);
    const isOutdated = draft.tax_rate !== before.tax_rate && { mailed: '' };
    const changed = invoices(context).change(before.id, { ...draft, ...isOutdated, send_at });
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

export const invoiceCodes: Area = {
  runScheduled: sendWhatIsDue,
  codes: {
    invoice_history: {
      needs: SEES_MONEY,
      get: (request, context) => {
        const [now, write] = [withCurrentItems(context), written(context)];
        return pageOf(asked(request, context), request).map((invoice) => ({
          ...write(now(invoice)),
          ...(String(invoice.number) === request['iid'] && owingWithout(context, invoice)),
        }));
      },
    },
    client_invoices: {
      who: 'client',
      hiddenBy: 'hide_payments',
      get: (request, context) => {
        const mine = asked({ ...request, clients: [context.clientId] }, context);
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
        const document = documentOf(context, invoiceNow(context, request['iid']));
        return { view: viewOf(context, document), status: document.state };
      },
    },
    invoice_preview: { needs: SEES_MONEY, get: preview },
    invoice_pdf: {
      who: 'both',
      hiddenBy: 'hide_payments',
      needs: SEES_MONEY,
      get: (request, context) => {
        const { number, prefix } = numbered(context, request['iid']);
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
        const gone = idsOf(request['ids']).map((id) => numbered(context, id));
        for (const { id } of gone) invoices(context).remove(id);
      },
    },
    send_invoices: {
      needs: SEES_MONEY,
      set: (request, context) => ({
        success: true,
        details: idsOf(request['ids']).map((id) => {
          const is_sent = send(context, numbered(context, id));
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
        invoicePdf(context, documentOf(context, invoiceNow(context, request['iid']))),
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
    ...pick(document, 'logo', 'from', 'address', 'phone', 'email', 'registration', 'reference', 'date'),
    invoice: document.number,
    prefix_invoice: before?.prefix ?? (add_prefix_invoice_number ? prefix_invoice_number : ''),
    bill_to: document.billTo,
    client_invoice_address: { billing_address: markup`${document.clientAddress}` },
    due_date: document.dueDate,
    currency: context.business.currency,
    charges: document.lines.map((line) => ({
      description: asMarkup(line.description),
      charge: markup`${amount(line.amount)}`,
    })),
    message_notes: asMarkup(document.message),
    tax_name: document.taxText ? settings.tax_name : '',
    tax_text: document.taxText,
    tax: amount(document.tax),
    total: amount(document.total),
    paid_amount: amount(document.paid),
    total_amount_due: amount(document.due),
    due_text: document.dueText,
    payment_details: asMarkup(document.paymentDetails),
  };
}
