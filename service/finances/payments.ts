import { isValid } from 'date-fns';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { PaymentTypeConstants } from '../../src/app/core/constants/payment-type.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { roundMoney } from '../../src/app/core/records/money.ts';
import { clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { flag, idOf, numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { paymentCategories } from '../settings/lists.ts';
import { newPayment, payments } from './ledger.ts';

interface PaymentType {
  readonly value: string;
  readonly title: string;
}

const BY_HAND: readonly PaymentType[] = [
  { value: 'cash', title: 'Cash' },
  { value: 'bank_transfer', title: 'Bank transfer' },
  { value: 'cheque', title: 'Cheque' },
  { value: 'other', title: 'Other' },
];

const STRIPE = { value: Gateway.STRIPE, title: 'Credit Card (Stripe)' };
const GOCARDLESS = { value: Gateway.GOCARDLESS, title: 'Direct Debit (GoCardless)' };

/** What a gateway takes from the cards and bank accounts that clients have stored there. */
const BY_GATEWAY: Readonly<Record<string, readonly PaymentType[]>> = {
  [Gateway.STRIPE]: [STRIPE],
  [Gateway.GOCARDLESS]: [GOCARDLESS],
  [Gateway.STRIPE_GOCARDLESS]: [STRIPE, GOCARDLESS],
  [Gateway.EZIDEBIT]: [
    { value: Gateway.CLIENT_EZIDEBIT_CREDIT_CARD_TYPE, title: 'Credit Card (Ezidebit)' },
    { value: Gateway.CLIENT_EZIDEBIT_BANK_ACCOUNT_TYPE, title: 'Direct Debit (Ezidebit)' },
  ],
  [Gateway.DEBITSUCCESS]: [
    { value: Gateway.CLIENT_DEBITSUCCESS_CREDIT_CARD_TYPE, title: 'Credit Card (Debitsuccess)' },
    { value: Gateway.CLIENT_DEBITSUCCESS_BANK_ACCOUNT_TYPE, title: 'Direct Debit (Debitsuccess)' },
  ],
  [Gateway.PAYSMART]: [
    { value: Gateway.CLIENT_PAYSMART_CREDIT_CARD_TYPE, title: 'Credit Card (Paysmart)' },
    { value: Gateway.CLIENT_PAYSMART_BANK_ACCOUNT_TYPE, title: 'Direct Debit (Paysmart)' },
  ],
  [Gateway.SEPA]: [{ value: Gateway.SEPA, title: 'Direct Debit (SEPA)' }],
};

const paymentTypes = ({ business }: Context): readonly PaymentType[] => [
  ...BY_HAND,
  ...(BY_GATEWAY[business.payment_gateway ?? ''] ?? []),
];

export const clientPayments: Area = {
  codes: {
    [PaymentTypeConstants.CODE]: { needs: [], get: (_request, context) => paymentTypes(context) },
    payment: {
      needs: [
        TrainerConstants.FINANCES_PERMISSION,
        TrainerConstants.FINANCES_CLIENTS_PERMISSION,
        TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION,
      ],
      refusedAs: 'errors',
      set: addPayment,
    },
  },
};

function addPayment(request: Fields, context: Context): object {
  const client = clientFor(context, text(request['client_id']));
  const type = paymentTypes(context).find(({ value }) => value === request['type']);
  if (!type) throw refuse('Please choose payment type!');
  const amount = roundMoney(numberOf(request['amount']));
  if (amount <= 0) throw refuse('Please enter payment amount!');
  const date = dateOf(text(request['date']));
  if (!isValid(date)) throw refuse('Please enter all required fields');
  const category = idOf(request['category_id']);
  const { id } = payments(context).add(
    newPayment({
      client_id: client.id,
      date: timeOf(date),
      amount,
      type: type.value,
      category_id: category ? paymentCategories(context).get(category).id : '',
      notes: text(request['notes']),
      email_receipt: flag(request['email_receipt']),
    }),
  );
  return { success: id };
}
