import { toDay } from '@core/records/days';
import { formatMoney, roundMoney } from '@core/records/money';
import { MessageConstants } from '@core/constants/message.constants';
import { PaymentModel } from '../payment.model';

/** The payment with the form's initial values. */
export const toForm = (payment: PaymentModel): PaymentModel =>
  new PaymentModel({
    ...payment,
    type_id: payment.type_id ?? null,
    category_id: payment.category_id ?? '',
    amount: payment.amount && roundMoney(Number(payment.amount)),
  });

/** The error in each field, or false. The user sees the first one. */
export function errorsIn(payment: PaymentModel, maxAmount = Infinity, currencySign = '') {
  const { id, client, client_id, type_id, date } = payment;
  const amount = roundMoney(payment.amount ?? 0);
  const isMissing = !(payment.id && payment.isNotAllowEditAmount) && amount <= 0;
  const isTooMuch =
    amount > maxAmount && `The payment amount can't be more than ${formatMoney(currencySign, maxAmount)}.`;
  return {
    client: !(client_id && (client || id)) && 'Please choose a client!',
    type: !type_id && 'Please choose payment type!',
    amount: isTooMuch || (isMissing && 'Please enter payment amount!'),
    date: !toDay(date) && MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE,
  };
}

/** The payment to send, with its time at midnight and the amount rounded to cents. */
export const toSave = (payment: PaymentModel): PaymentModel =>
  new PaymentModel({
    ...payment,
    date: `${toDay(payment.date)} 00:00:00`,
    amount: roundMoney(payment.amount ?? 0),
  });

/**
 * The fields that are saved. They show whether someone else has edited or refunded the payment since it was
 * opened.
 */
export const contentOf = (payment: PaymentModel) => {
  const { client_id, date, amount, category_id, type_id, notes, status, refunded, refunded_amount } = toSave(
    toForm(payment),
  );
  return { client_id, date, amount, category_id, type_id, notes, status, refunded, refunded_amount };
};

/**
 * The values that count as unsaved changes. A new payment's client and type don't, as the form preselects the
 * type.
 */
export const enteredValues = (payment: PaymentModel) => {
  const { client_id, type_id, ...content } = contentOf(payment);
  return [content, payment.email_receipt, payment.id && [client_id, type_id]];
};

/** Turns "Credit Card (Stripe)" into "card in Stripe" for the question whether to use it. */
export const storedMethodName = (title = 'payment method'): string =>
  title.replace('Credit Card', 'card in').replace('Direct Debit', 'bank account in').replace(/[()]/g, '');
