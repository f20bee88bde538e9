import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { ServerRecord } from '@core/data/reply';
import type { MethodType } from '@app/gateways/entry/pay-method';
import type { CardFact } from './payment-card.component';

/** The one card or bank account that a client has stored, as `app-payment-card` shows it. */
export interface StoredMethod {
  readonly type: MethodType;
  readonly title: string;
  readonly number: string;
  readonly facts: readonly CardFact[];
}

type Texts = Readonly<Record<string, string | number | null | undefined>>;

/** A card comes before a bank account. The client's own pages get them under other names. */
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

/** The provider keeps some dates to itself, and says 0. */
const partOf = (part: Texts[string]) => (part === 0 ? '**' : String(part ?? '').padStart(2, '0'));
