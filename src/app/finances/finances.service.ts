import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import type { Reply } from '@core/data/reply';
import type { PaymentModel } from './payment.model';

/** The money that the business takes from its clients. */
@Injectable({ providedIn: 'root' })
export class FinancesService extends BaseDataService {
  savePayment(payment: PaymentModel): Observable<Reply> {
    const { client_id, date, amount, category_id, type_id, notes, email_receipt } = payment;
    return this.hapiSet('payment', {
      client_id,
      date,
      amount,
      category_id,
      type: type_id,
      notes,
      refunded: false,
      refunded_amount: null,
      email_receipt,
    });
  }
}
