import { toDay } from '@core/records/days';
import { roundMoney } from '@core/records/money';
import { MessageConstants } from '@core/constants/message.constants';
import { PaymentModel } from '../payment.model';

/** The payment as its form begins with it. */
export const toForm = (payment: PaymentModel): PaymentModel =>
  new PaymentModel({
    ...payment,
    type_id: payment.type_id ?? null,
    category_id: payment.category_id ?? '',
    amount: payment.amount && roundMoney(Number(payment.amount)),
  });

/** What keeps the payment from being saved. The first of the texts is told. */
export function faults(payment: PaymentModel, maxAmount = Infinity) {
  const { id, client, client_id, type_id, date } = payment;
  const amount = roundMoney(payment.amount ?? 0);
  const isMissing = !(payment.id && payment.isNotAllowEditAmount) && amount <= 0;
  const isTooMuch = amount > maxAmount && `The payment amount must be between 1 and ${maxAmount}.`;
  return {
    client: !(client_id && (client || id)) && 'Please choose a client!',
    type: !type_id && 'Please choose payment type!',
    amount: isTooMuch || (isMissing && 'Please enter payment amount!'),
    date: !toDay(date) && MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE,
  };
}

/** The payment as it is sent: on a day, to the cent. */
export const toSave = (payment: PaymentModel): PaymentModel =>
  new PaymentModel({
    ...payment,
    date: `${toDay(payment.date)} 00:00:00`,
    amount: roundMoney(payment.amount ?? 0),
  });

/** What a save stores of it, for a payment that others may change or refund meanwhile. */
export const contentOf = (payment: PaymentModel) => {
  const { client_id, date, amount, category_id, type_id, notes, status, refunded, refunded_amount } = toSave(
    toForm(payment),
  );
  return { client_id, date, amount, category_id, type_id, notes, status, refunded, refunded_amount };
};

/** The values that count as changes. The form itself suggests the type of a new payment. */
export const enteredIn = (payment: PaymentModel) => {
  const { client_id, type_id, ...content } = contentOf(payment);
  return [content, payment.email_receipt, payment.id && [client_id, type_id]];
};

/** "Credit Card (Stripe)" as a part of the question whether to use it: "card in Stripe". */
export const storedAs = (title = ''): string =>
  title.replace('Credit Card', 'card in').replace('Direct Debit', 'bank account in').replace(/[()]/g, '');
