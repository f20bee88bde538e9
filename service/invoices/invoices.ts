/*
 * Answers the requests about invoices, from listing and previewing to saving, emailing, deleting
 * and downloading them. `invoiceCodes` ties each request to its handler and to who may use it, and
 * the handlers leave most of the work to the modules for saving, sending and documents. Lists are
 * filtered and sorted first, then cut to a page, and only the invoices on that page are brought up
 * to date with their items and written out. Requests name an invoice by its number, while the
 * store knows it by its id.
 */
import { addMoney } from '../../src/app/core/records/money.ts';
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import { dropFormerBookings } from '../booking-payments/billed-bookings.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { ORIGIN_PLACEHOLDER } from '../core/files.ts';
import { latestFirst } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { idsOf, pageOf, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { isAbout, recordVisibilityTest } from '../finances/account-of.ts';
import { invoices, stateOf, totalOf } from '../finances/invoice-record.ts';
import type { Invoice } from '../finances/invoice-record.ts';
import { balanceOf, ledgerOf } from '../finances/ledger.ts';
import { SEES_MONEY } from '../finances/rights.ts';
import { billableRows, invoiceItems } from './billable.ts';
import { contentOf, currentInvoice, invoiceByNumber, withCurrentItems } from './current-invoice.ts';
import { documentOf } from './document.ts';
import { previewInvoice, saveInvoice } from './saving.ts';
import { send, sendDueInvoices } from './sending.ts';
import { paidOf } from './used-payments.ts';
import { invoicePdf, viewOf } from './view.ts';

const { EMAILED, NOT_EMAILED, OUTDATED, EMAIL_STATES, ITEM_ID_FIELDS } = InvoiceConstants;
/**
 * Used both for the address that `invoice_pdf` gives out and as the key of the download below, so
 * the two can't drift apart.
 */
const PDF_PATH = '/pts/invoices/downloadinvoicepdf';

/**
 * Takes the context first, so that one writer serves a whole page. Each line's item id goes into a
 * field whose name depends on the line's type.
 */
const rowWriter = (context: Context) => (invoice: Stored<Invoice>) => {
  const { paid, pending } = paidOf(context, invoice);
  const total = totalOf(invoice);
  // If the client isn't found, the name written on the invoice is used.
  const client = context.clients.find(invoice.client_id);
  const { is_sent_mail, mailed } = invoice;
  // `mailed` is compared with the present content on each read, so an invoice stops being outdated
  // once its content matches the email again.
  const isOutdated = is_sent_mail && mailed !== contentOf(invoice);
  const state = stateOf(invoice.lines, total, paid);
  // `tax_rate` is left out for an invoice without tax, so that an editor filled from this row
  // doesn't send an old rate when tax is added.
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
  // The prefix counts for the search: with prefix "A" and number 12, both "A1" and "2" find it.
  // Without a number, only the clients decide.
  const matchesSearch = (invoice: Stored<Invoice>) =>
    matchesClients(invoice) && (!number || `${invoice.prefix}${invoice.number}`.includes(number));
  // Invoices that this user may not see are dropped here, before paging, so they don't leave gaps
  // in a page.
  const found = latestFirst(invoices(context).where(matchesSearch).filter(recordVisibilityTest(context)));
  // An exact match comes first, as searching for "1" also finds every other number with a 1.
  const isExact = (invoice: Stored<Invoice>) => String(invoice.number) === number;
  // Both parts keep the order of `found`, so the rest is still listed from the latest on.
  return [...found.filter(isExact), ...found.filter((invoice) => !isExact(invoice))];
}

/**
 * The lines come from the invoice that was passed in, as it is no longer in the store when its
 * bookings are looked at.
 */
function removeInvoice(context: Context, { id, lines }: Stored<Invoice>): void {
  invoices(context).remove(id);
  dropFormerBookings(context, lines);
}

/** What the client will owe without the invoice, if that changes the balance. Negative for a credit. */
function owingWithout(context: Context, invoice: Stored<Invoice>): object {
  // The balance is negative while the client owes something, so its sign is turned: a balance of
  // -30 means 30 owed.
  const owing = () => addMoney(-balanceOf(ledgerOf(context, invoice.client_id)));
  // The invoice is removed only within a preview, as this runs while a list is being read.
  const without = context.service.store.preview(() => {
    removeInvoice(context, invoice);
    return owing();
  });
  // This second calculation needs the invoice to be back in place, so it has to come after the
  // preview.
  return without === owing() ? {} : { owing_without: without };
}

export const invoiceCodes: Area = {
  runScheduled: sendDueInvoices,
  codes: {
    invoice_history: {
      needs: SEES_MONEY,
      get: (request, context) => {
        const [now, write] = [withCurrentItems(context), rowWriter(context)];
        // Trying out a removal is extra work for each invoice, so it is done only for one
        // requested by its exact number.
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
        // `clients` comes after the spread, so that a client can't ask for the invoices of others.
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
      // Runs inside a preview, so that working out the invoice doesn't store it.
      get: (request, context) => context.service.store.preview(() => previewInvoice(request, context)),
    },
    invoice_pdf: {
      who: 'both',
      hiddenBy: 'hide_payments',
      needs: SEES_MONEY,
      get: (request, context) => {
        const { number, prefix } = invoiceByNumber(context, request['iid']);
        // The token goes into the address because the file is fetched by a request of its own. No
        // PDF is made until then, hence the `filesize` of 0.
        const query = new URLSearchParams({ iid: String(number), t: context.token ?? '' });
        const address = `${ORIGIN_PLACEHOLDER}${PDF_PATH}?${query}`;
        const file_name = `Invoice ${prefix}${number}.pdf`;
        return { original_file: address, web_path: address, file_name, extension: 'pdf', filesize: 0 };
      },
    },
    invoice: { needs: SEES_MONEY, set: saveInvoice },
    delete_invoices: {
      needs: SEES_MONEY,
      set: (request, context) => {
        // All invoices are looked up before the first is removed, so a number that is refused
        // stops the request while nothing is gone yet.
        const gone = idsOf(request['ids']).map((id) => invoiceByNumber(context, id));
        for (const invoice of gone) removeInvoice(context, invoice);
      },
    },
    send_invoices: {
      needs: SEES_MONEY,
      // `success` is true even if some emails weren't sent. The outcome for each invoice is in
      // `details`, in the order of the ids.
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
      // Built from the same document as the view, with the current items, so the PDF and the page
      // agree.
      file: (request, context) =>
        invoicePdf(context, documentOf(context, currentInvoice(context, request['iid']))),
    },
  },
};
