import { immerable } from 'immer';
import type { ClientModel } from '@core/people/client.model';
import { readRecord } from '@core/records/read-record';

/** Money received from a client. */
export class PaymentModel {
  static readonly [immerable] = true;

  declare readonly client_id?: string;
  declare readonly client?: ClientModel | null;
  /** The value of its payment type. */
  declare readonly type_id?: string | null;
  /** Empty for a payment without a category. */
  declare readonly category_id?: string;
  declare readonly date?: string;
  declare readonly amount?: number | null;
  declare readonly notes?: string | null;
  /** Whether the client gets a receipt by e-mail when it is saved. */
  declare readonly email_receipt: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['email_receipt'] });
  }
}
