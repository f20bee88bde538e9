import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { toDay } from '@core/records/days';
import { readRecord } from '@core/records/read-record';

/** The signed-in client's options for paying online, and their balance. */
export class PaymentOnlineModel {
  /** Whether the client can pay by a card or bank account stored with the business's gateway. */
  declare readonly allow_clientpay_payments: boolean;
  declare readonly allow_paypal_payments: boolean;
  /** The business's message for clients who can't pay online. */
  declare readonly allow_clientpay_payments_text?: string | null;
  declare readonly amountdue?: string;
  declare readonly amountcredit?: string;
  /** Payments that the bank hasn't completed yet. They no longer count as due. */
  declare readonly on_its_way?: string | null;
  declare readonly currsign?: string;
  declare readonly currency?: string;
  /** The id of the client's latest payment, so that the server notices if another one has been made since. */
  declare readonly newest_payment?: string;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['allow_clientpay_payments', 'allow_paypal_payments'] });
  }
}

/** The signed-in client's stored payment method. */
export class PaymentMethodModel {
  declare readonly card_data?: object | null;
  declare readonly bank_account_data?: object | null;

  constructor(data: object = {}) {
    readRecord(this, data);
  }
}

/** "Card" or "Bank Account". Pass the result of `getMethodTypeByUser` as the default for clients who have neither. */
export function paymentMethodLabel(
  { card_data, bank_account_data }: PaymentMethodModel,
  defaultLabel: string,
): string {
  if (card_data) return Gateway.CARD_TYPES.creditcard;
  return bank_account_data ? Gateway.CARD_TYPES.directdebit : defaultLabel;
}

export class ClientRecurringPaymentModel {
  declare readonly id?: string;
  declare readonly payment_start_date?: string;
  declare readonly payment_term_period?: string | number;

  constructor(data: object = {}) {
    readRecord(this, data);
  }

  get startDate(): string {
    return toDay(this.payment_start_date);
  }

  /** In weeks. */
  get termPeriod(): number {
    return Number(this.payment_term_period) / 7;
  }
}
