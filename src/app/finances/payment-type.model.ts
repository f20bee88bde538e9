import { readRecord } from '@core/records/read-record';
import { PaymentTypeConstants } from './payment-type.constants';

/** Cash, bank transfer, a stored card and so on. */
export class PaymentTypeModel extends PaymentTypeConstants {
  /** Null for "No payment type". */
  declare readonly value: string | null;
  declare readonly title: string;

  constructor(data: object = PaymentTypeModel.DEFAULT) {
    super();
    readRecord(this, data);
  }

  static isClientPayType(value: string | null | undefined): boolean {
    return PaymentTypeModel.CLIENT_PAY_TYPES.includes(value ?? '');
  }

  static isNotAllowEditAmount(value: string | null | undefined): boolean {
    return PaymentTypeModel.NOT_ALLOW_EDIT_AMOUNT.includes(value ?? '');
  }
}
