/*
 * Reads and changes payment categories through the request and lookup methods it inherits, and
 * joins categories onto a client's assignable payments.
 */
import { Injectable } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { CachedList } from '@core/data/cached-list';
import { rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { InvoiceAssignPaymentModel } from './invoice-assign-payment.model';
import { PaymentCategoryModel } from './payment-category.model';

/** The business's payment categories. */
@Injectable({ providedIn: 'root' })
export class PaymentCategoryService extends CachedList<PaymentCategoryModel> {
  protected readonly code = PaymentCategoryModel.CODE;
  protected readonly record = PaymentCategoryModel;
  protected override readonly defaultEntry = PaymentCategoryModel.DEFAULT_CATEGORY;

  setPaymentCategory({ id, name }: PaymentCategoryModel): Observable<Reply> {
    // An empty or undefined id is sent as null, so { id: '', name: 'Gym' } goes out as { id: null,
    // name: 'Gym' }.
    return this.hapiSet(PaymentCategoryModel.PAYMENT_CATEGORY_REQUEST, { id: id || null, name });
  }

  deletePaymentCategory({ id }: PaymentCategoryModel): Observable<Reply> {
    return this.hapiDelete(PaymentCategoryModel.PAYMENT_CATEGORY_REQUEST, id);
  }

  /** A client's payments that can still be assigned to an invoice. */
  async getClientAssignPayments(params: ServerRecord = {}): Promise<readonly InvoiceAssignPaymentModel[]> {
    // The caller's params are spread last and win over the defaults: { client_id: '7' } keeps
    // offset 0 and limit 20.
    const request = { offset: 0, limit: 20, client_id: null, ...params };
    const rows = rowsOf<{ category_id?: string }>(
      await lastValueFrom(this.hapiGet(InvoiceAssignPaymentModel.CODE, request)),
    );
    // Removed categories must be in this list, as existing payments may still refer to them by
    // category_id.
    const categories = await this.getAllWithRemoved();
    return rows.map(
      (row) => new InvoiceAssignPaymentModel({ ...row, category: this.getById(categories, row.category_id) }),
    );
  }
}
