import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { ServerRecord } from '@core/data/reply';
import type { MethodType } from '@app/gateways/entry/pay-method';
import type { CardFact } from './payment-card.component';

/** A client's stored card or bank account, as `app-payment-card` shows it. */
export interface StoredMethod {
  readonly type: MethodType;
  readonly title: string;
  readonly number: string;
  readonly facts: readonly CardFact[];
}

type Texts = Readonly<Record<string, string | number | null | undefined>>;

/** Prefers a card to a bank account. On the client's own pages, the fields have other names. */
export function storedMethod(data: ServerRecord): StoredMethod | null {
  const card = (data['credit_card'] ?? data['card_data']) as Texts | null | undefined;
  const account = (data['direct_debit'] ?? data['bank_account_data']) as Texts | null | undefined;
  if (card)
    return method(Gateway.CREDIT_CARD, card['ccnumber'], [
      ['Card holder', card['name']],
      ['Exp. Date', `${partOf(card['exp_month'])}/${partOf(card['exp_year'])}`],
    ]);
  return account
    ? method(Gateway.BANK_ACCOUNT, account['account_no'], [
        ['Account name', account['account_name']],
        ['BSB', account['bsb']],
      ])
    : null;
}

const method = (
  type: MethodType,
  end: Texts[string],
  facts: readonly (readonly [string, Texts[string]])[],
): StoredMethod => ({
  type,
  title: Gateway.CARD_TYPES[type],
  number: `**** **** **** ${end ?? ''}`,
  facts: facts.map(([label, value]) => [label, String(value ?? '')]),
});

/** Some providers hide the expiry date by sending 0. */
const partOf = (part: Texts[string]) => (part === 0 ? '**' : String(part ?? '').padStart(2, '0'));
