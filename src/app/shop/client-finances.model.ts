import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { toDay } from '@core/records/days';
import { readRecord } from '@core/records/read-record';

/** How the signed-in client may pay online, and what is due. */
export class PaymentOnlineModel {
  /** By a card or bank account that is stored with the business's gateway. */
  declare readonly allow_clientpay_payments: boolean;
  declare readonly allow_paypal_payments: boolean;
  /** The business's own words for clients who may not pay. */
  declare readonly allow_clientpay_payments_text?: string | null;
  declare readonly amountdue?: string;
  declare readonly amountcredit?: string;
  /** What has been paid, and takes a bank some days: it no longer counts as due. */
  declare readonly on_its_way?: string | null;
  declare readonly currsign?: string;
  declare readonly currency?: string;
  /** Names the client's newest payment, so that the service notices when there has been another one since. */
  declare readonly newest_payment?: string;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['allow_clientpay_payments', 'allow_paypal_payments'] });
  }
}

/** What the signed-in client has stored to pay with. */
export class PaymentMethodModel {
  declare readonly card_data?: object | null;
  declare readonly bank_account_data?: object | null;

  constructor(data: object = {}) {
    readRecord(this, data);
  }
}

/** What a client pays by, in a word. For who has stored nothing it is what the business takes: `getMethodTypeByUser`. */
export function paymentMethodLabel(
  { card_data, bank_account_data }: PaymentMethodModel,
  taken: string,
): string {
  if (card_data) return Gateway.CARD_TYPES.creditcard;
  return bank_account_data ? Gateway.CARD_TYPES.directdebit : taken;
}

/** A recurring payment as the client area shows it. */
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
