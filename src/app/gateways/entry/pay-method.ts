import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import {
  type BankDetails,
  type BankLayout,
  missingInBankAccount,
  newBankAccount,
  toSaveBankAccount,
} from './bank-details';
import {
  type CardDetails,
  EXPIRED_MESSAGE,
  isExpired,
  missingInCard,
  newCard,
  toSaveCard,
} from './card-details';

export type MethodType = keyof typeof Gateway.CARD_TYPES;

/** The card and the bank account entered in a form. Only the selected one is sent. */
export interface PayMethod {
  readonly type: MethodType;
  readonly card: CardDetails;
  readonly account: BankDetails;
  readonly layout: BankLayout;
}

/** Tabs for choosing between card and bank account. */
export const METHOD_TABS = Object.entries(Gateway.CARD_TYPES).map(([key, title]) => ({
  key: key as MethodType,
  title,
}));

export const newPayMethod = (
  layout: BankLayout,
  type: MethodType | '' | null = Gateway.CREDIT_CARD,
): PayMethod => ({
  type: type || Gateway.CREDIT_CARD,
  card: newCard(),
  account: newBankAccount(),
  layout,
});

export const isCard = ({ type }: Pick<PayMethod, 'type'>): boolean => type === Gateway.CREDIT_CARD;

export const missingInMethod = (method: PayMethod) =>
  isCard(method) ? missingInCard(method.card) : missingInBankAccount(method.layout, method.account);

export const expiredIn = (method: PayMethod) => {
  const error = isCard(method) && isExpired(method.card) && EXPIRED_MESSAGE;
  return { expiryMonth: error, expiryYear: error };
};

/** The fields of the providers' requests. */
export const toSaveMethod = (method: PayMethod) =>
  isCard(method) ? toSaveCard(method.card) : toSaveBankAccount(method.layout, method.account);

type Errors = Readonly<Record<string, boolean | string>>;

/** Returns the errors of the first check that fails, so that later checks only run on complete details. */
export function firstErrors(...checks: readonly Errors[]): Errors {
  const none = checks.flatMap((check) => Object.keys(check)).map((name) => [name, false]);
  const found = checks.find((check) => Object.values(check).some(Boolean));
  return { ...Object.fromEntries(none), ...found };
}
