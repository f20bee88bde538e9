/*
 * Wraps the invoice requests and reshapes their replies, so that businesses and clients get
 * records with the same field names. Reads go through hapiGet and changes through hapiSet, and
 * most lists start from shared paging defaults that the caller's query can override. Both history
 * lists yield paid, status and email_status as InvoiceModel expects them. getInvoice builds on
 * searchHistory: it searches by number and then accepts only a row whose id matches exactly, so a
 * similar result is never taken for the invoice.
 */
import { Injectable } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { asRemoved } from '@core/data/removed';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { toBoolean } from '@core/records/base-model-helpers';
import { format } from '@core/records/days';
import { InvoiceConstants as Invoice, type InvoiceItemType } from './invoice.constants';
import { type InvoiceModel, InvoicePreviewModel } from './invoice.model';

/** The number of rows loaded at a time. */
export const INVOICES_STEP = 20;

/** `iid` searches for an invoice by number. */
export interface InvoiceQuery {
  /**
   * Replaces the default of 0 to load later rows. The limit stays at INVOICES_STEP.
   */
  readonly offset?: number;
  readonly clients?: readonly string[];
  readonly iid?: string;
}

/** A client's booking or purchase that can be invoiced. */
export interface InvoiceItem {
  readonly id: string;
  readonly type: InvoiceItemType;
  readonly description: string;
  readonly cost: number | string;
  readonly original_cost: number | string;
}

export interface InvoicePayment {
  readonly date: string;
  readonly amount: number | string;
  readonly type: string;
  /** "refunded" or undefined. */
  readonly status?: string;
  readonly refunded_amount?: number | string;
  readonly refunded_tooltip?: string;
}

/** The PDF file of an invoice. Its URL contains the session token, so it must never be shown. */
export interface InvoicePdf {
  readonly original_file: string;
  readonly filesize: number | string;
  readonly web_path: string;
  readonly file_name: string;
  readonly extension: string;
}

/**
 * Spread before the query in each request, so that the query's own values win.
 */
const STEP = { offset: 0, limit: INVOICES_STEP };
/**
 * Items that were already invoiced are left out unless the query sets another filter.
 */
const BILLABLE = { invoiced_filter: 'notyet', ...STEP };
/**
 * Stands for a missing date in a client's list and is turned into an empty text there.
 */
const NO_DATE = '0000-00-00';

/** Requests about invoices, for businesses and clients. Nothing is cached. */
@Injectable({ providedIn: 'root' })
export class InvoiceService extends BaseDataService {
  readonly getSettings = () => this.hapiGet(Invoice.SETTING_REQUEST);
  /**
   * The settings are copied and nested under the request's own name.
   */
  readonly saveSettings = (settings: object) =>
    this.hapiSet(Invoice.SETTING_REQUEST, { [Invoice.SETTING_REQUEST]: { ...settings } });

  /**
   * The amount paid can be in either of two fields. An empty or zero paid falls back to
   * paid_amount, so that the model finds it under one name.
   */
  readonly searchHistory = (query: InvoiceQuery = {}) =>
    this.hapiGet(Invoice.HISTORY_REQUEST, { ...STEP, ...query }).pipe(
      map((reply) =>
        rowsOf<ServerRecord>(reply).map((row): ServerRecord => ({
          ...row,
          paid: row['paid'] || row['paid_amount'],
        })),
      ),
    );

  /** For the business: the latest version of an invoice, or undefined if it isn't found. */
  readonly getInvoice = ({ id: iid, client_id }: InvoiceModel) =>
    this.searchHistory({ iid, clients: client_id ? [client_id] : [] }).pipe(
      map((rows) => rows.find(({ id }) => String(id) === iid)),
    );

  /** For the business: a client's invoices. */
  getClientInvoiceHistory(query: InvoiceQuery): Observable<readonly object[]> {
    // A status text sent by the service is kept. Only if it is empty is one derived from the sent
    // flag.
    return this.searchHistory(query).pipe(
      map((rows) =>
        rows.map((row) => ({
          ...row,
          email_status: row['email_status'] || emailStatus(row['is_sent_mail']),
        })),
      ),
    );
  }

  /** For clients: their own invoices. */
  getClientInvoices(query: InvoiceQuery): Observable<readonly object[]> {
    // The status arrives as a key such as "partially_paid" and becomes its text, which the getters
    // of InvoiceModel compare with. An unknown key gives undefined. The date becomes text such as
    // "10 March, 2026", which shownDate can read again.
    return this.hapiGet(Invoice.CLIENT_HISTORY_REQUEST, { ...STEP, ...query }).pipe(
      map((reply) =>
        rowsOf<ServerRecord>(reply).map((row) => ({
          ...row,
          status: Invoice.EMAIL_STATES[row['status'] as keyof typeof Invoice.EMAIL_STATES],
          date: row['invoice_date'] === NO_DATE ? '' : format('DD MMMM, YYYY', row['invoice_date'] as string),
          paid: row['paid_amount'],
          email_status: emailStatus(row['emailed']),
        })),
      ),
    );
  }

  readonly getPreview = (iid: string) =>
    this.hapiGet(Invoice.GET_PREVIEW_REQUEST, { iid }).pipe(
      map((reply) => new InvoicePreviewModel(payloadOf<object>(reply))),
    );
  /** A preview of an invoice that isn't saved yet. */
  readonly getInvoicePreview = (invoice: ServerRecord) =>
    this.hapiGet(Invoice.GET_INVOICE_PREVIEW_INFO, invoice).pipe(
      map((reply) => payloadOf<ServerRecord>(reply)),
    );
  /**
   * Any field may be missing from the reply, so callers have to check for the ones they need.
   */
  readonly getInvoicePdf = (iid: string) =>
    this.hapiGet(Invoice.GET_INVOICE_PDF_INFO, { iid }).pipe(
      map((reply) => payloadOf<Partial<InvoicePdf>>(reply)),
    );

  /**
   * The request takes a list of ids, even for a single invoice.
   */
  readonly delete = (id: string) =>
    asRemoved(id, this.hapiSet(Invoice.DELETE_INVOICE_REQUEST, { ids: [id] }));
  readonly sendEmail = (id: string) => this.hapiSet(Invoice.SEND_EMAIL_REQUEST, { ids: [id] });
  readonly saveInvoice = (invoice: object) => this.hapiSet(Invoice.INVOICE_REQUEST, invoice);

  /**
   * Starts with an empty list for every item type, so all four fields are sent even if only some
   * were picked. With events_ids set to ["7"], the other three stay empty.
   */
  readonly getInvoiceItems = (items: ServerRecord) =>
    this.hapiGet(Invoice.ITEMS_REQUEST, {
      ...Object.fromEntries(Invoice.PICKED_IDS_FIELDS.map(([, field]) => [field, []])),
      ...items,
    }).pipe(map(rowsOf<InvoiceItem>));
  /**
   * This and the next three requests differ only in their name and share the default filter and
   * paging.
   */
  readonly getClientInvoiceEvents = (query: ServerRecord) => this.#billable('client_invoice_events', query);
  readonly getClientInvoicePackages = (query: ServerRecord) =>
    this.#billable('client_invoice_packages', query);
  readonly getClientInvoiceMemberships = (query: ServerRecord) =>
    this.#billable('client_invoice_memberships', query);
  readonly getClientInvoiceProducts = (query: ServerRecord) =>
    this.#billable('client_invoice_products', query);

  readonly getInvoicePayments = (query: ServerRecord) =>
    this.hapiGet(Invoice.PAYMENTS_REQUEST, { ...STEP, ...query }).pipe(map(rowsOf<InvoicePayment>));
  /** `taken_from` is the invoice that loses the payment, if it was counted there. */
  readonly assignPayment = (pid: string, iid: string, taken_from = ''): Observable<Reply> =>
    this.hapiSet(Invoice.ASSIGN_PAYMENT_REQUEST, { iid, pid, taken_from });

  /**
   * The query comes last, so it can ask for later rows or for items that were already invoiced.
   */
  #billable(code: string, query: ServerRecord): Observable<readonly ServerRecord[]> {
    return this.hapiGet(code, { ...BILLABLE, ...query }).pipe(map(rowsOf<ServerRecord>));
  }
}

/**
 * Defined after the class, which works because it is only called once replies arrive. A static
 * field of the class couldn't call it while the module loads.
 */
const emailStatus = (isSent: unknown) => (toBoolean(isSent) ? Invoice.EMAILED : Invoice.NOT_EMAILED);
