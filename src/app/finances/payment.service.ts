/*
 * Loads payments and turns the server's rows into `PaymentModel` objects, and also requests
 * receipts by email or describes them as PDF files. A row refers to its type, category and client
 * by plain values, so `getPayments` fetches those lists next to the payments and joins them in
 * memory. Paging and filters are up to the caller, whose params go to the server as they are.
 */
import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { environment } from '@environment';
import { byId } from './finances.service';
import { PaymentCategoryService } from './payment-category.service';
import { PaymentModel } from './payment.model';
import { PaymentTypeService } from './payment-type.service';
import { type RowOfClient, formerClient } from './row-client';

const RECEIPT_PATH = '/pts/payments/downloadreceiptpdf';
const UNKNOWN_CLIENT = new ClientModel({ full_name: 'Unknown' });

/** All payments of the business, and their receipts. */
@Injectable({ providedIn: 'root' })
export class PaymentService extends BaseDataService {
  readonly #categories = inject(PaymentCategoryService);
  readonly #clients = inject(ClientService);
  readonly #types = inject(PaymentTypeService);

  async getPayments(params: ServerRecord): Promise<readonly PaymentModel[]> {
    // The four loads run side by side, and if one of them fails the whole call rejects, so no
    // half-joined rows are returned.
    const [reply, types, categories, clients] = await Promise.all([
      lastValueFrom(this.hapiGet(PaymentModel.CODE, params)),
      this.#types.getAll(),
      this.#categories.getAllWithRemoved(),
      this.#clients.getAll(true).then(byId),
    ]);
    // The keys after `...row` replace the raw ones, so `type` changes from a plain value to a type
    // record while `type_id` keeps the value. A type that the business no longer lists leaves
    // `type` undefined. A client missing from the list is taken from the row itself if possible,
    // then shown as "Unknown"; a row without `client_id` skips this lookup.
    return rowsOf<RowOfClient & { type?: string; category_id?: string }>(reply).map(
      (row) =>
        new PaymentModel({
          ...row,
          type_id: row.type,
          type: types.find(({ value }) => value === row.type),
          category: this.#categories.getById(categories, row.category_id),
          ...(row.client_id && { client: clients.get(row.client_id) ?? formerClient(row) ?? UNKNOWN_CLIENT }),
        }),
    );
  }

  /** Emails the receipt to the client. */
  sendEmail(id: string | undefined): Observable<Reply> {
    return this.hapiSet(PaymentModel.RECEIPT_REQUEST, { payment_id: Number(id) });
  }

  /** The URL contains the session token, so pass it only to `DownloadService`. */
  getPaymentFile(id: string | undefined): SharedDocumentModel {
    const name = `Payment ${id}.pdf`;
    // `URLSearchParams` encodes the values, so a character such as "&" or "+" in the token can't
    // break the query.
    const query = new URLSearchParams({ payment_id: String(id), t: this.storage.getToken() ?? '' });
    const address = `${environment.BASE_URL}${RECEIPT_PATH}?${query}`;
    return new SharedDocumentModel({
      fullName: name,
      public_filename: name,
      extension: 'pdf',
      original_file: address,
      web_path: address,
    });
  }
}
