/*
 * Answers the app's requests about a client's payments by Paysmart, and picks the handler by the
 * request's `action`. Reading combines the stored payment method, its payments and the form's data
 * in one reply. Editing stores the payment method first, and then either completes a purchase or
 * replaces the recurring payment. Suspending, resuming and the payments themselves are left to the
 * imported collecting functions.
 */
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { SELL_PERMISSION } from '../catalogue/sold.ts';
import type { Area, Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { byMode } from '../core/list.ts';
import { fieldsOf } from '../core/values.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { FOR_CLIENTS, requestedPayer, paymentMethodsOf } from '../finances/stored-payment-methods.ts';
import {
  disconnectMembership,
  replacePayment,
  linesOf,
  replacedNames,
  resume,
  suspend,
  suspensionOf,
} from './paysmart-collecting.ts';
import { purchaseFor, methodIn, methodOf, storePaymentMethod } from './gateway-payment-methods.ts';

const { PAYSMART } = Gateway;

const ADMIN_FEES = ['<b>$1.10</b> for each payment'];
/** The first two only apply to cards. */
const FEES = [
  '<b>1.65%</b> for Visa and MasterCard',
  '<b>4.40%</b> for American Express',
  '<b>$9.90</b> for each failed payment',
];

/** The client's data at Paysmart. */
function paysmartData(context: Context, clientId: string): object {
  // Only the first stored method is used. Without one, the list of payments is empty and the
  // suspension date is null. Fields stored with the method come after the client's address below,
  // so they win.
  const [payMethod] = paymentMethodsOf(context, clientId, PAYSMART);
  const { city, state, zip, address, phone1 } = context.clients.get(clientId);
  return {
    clientpay_data: payMethod && methodOf(payMethod),
    clientpay_paysmart_prepared_data: payMethod
      ? [
          ...linesOf(context, payMethod),
          { name: 'agreement', value: 'The client has accepted the terms of the direct debit.' },
        ]
      : [],
    clientpay_paysmart_data: {
      suspension_date: (payMethod && suspensionOf(context, payMethod)?.from) ?? null,
      replaces: replacedNames(context, clientId),
    },
    clientpay_form_data: {
      clientpay_extra_fields: {
        Suburb: city,
        State: state,
        PostCode: zip,
        Address: address,
        Mobile: phone1,
        ...fieldsOf(payMethod?.extra['fields']),
      },
      authorisation: {
        'authorisation-first': 'I authorise Paysmart to debit the account above',
        accept_onditions:
          'I accept the <a href="https://example.com/paysmart/terms">terms and conditions</a>',
      },
      fees: FEES,
    },
  };
}

/** With `store_membership_id`, returns only the stored payment method if there is one, as the form isn't needed then. */
const read: Handler = (request, context) => {
  const { id } = requestedPayer(context, request);
  // Without `store_membership_id` the list is empty on purpose, so the full data is returned even
  // if a payment method is stored.
  const [payMethod] = request['store_membership_id'] ? paymentMethodsOf(context, id, PAYSMART) : [];
  return payMethod ? { clientpay_data: methodOf(payMethod) } : { success: paysmartData(context, id) };
};

const store: Handler = (request, context) => {
  const { id: client_id } = requestedPayer(context, request);
  const { brand, ...method } = methodIn(fieldsOf(request['paydetails']));
  // Prepared before the new payment method is stored, so it gets the one that the client had until
  // now, or undefined.
  const purchase = purchaseFor(context, request, paymentMethodsOf(context, client_id, PAYSMART)[0]);
  storePaymentMethod(context, {
    client_id,
    gateway: PAYSMART,
    ...method,
    extra: { brand, fields: fieldsOf(request['extra']) },
  });
  const payment = fieldsOf(request['recpayment']);
  // Runs after storing, so that the new payment method is there to collect from. A purchase comes
  // first, and a recurring payment in the same request is then ignored. It is ignored for clients
  // too, who may only change their payment method, and without an amount only the method is
  // stored.
  if (purchase) purchase.sellAndCollect();
  else if (!context.isClient && payment['payment_amount']) replacePayment(context, client_id, payment);
};

/**
 * Both clients and staff may send an edit, so `store` itself has to check `isClient` before it
 * sets up a payment. Suspending and resuming need the right to take money.
 */
export const paysmart: Area = {
  codes: {
    manage_paysmart: {
      ...FOR_CLIENTS,
      set: byMode(
        {
          [Gateway.GET_ACTION]: read,
          [Gateway.EDIT_ACTION]: { who: 'both', writers: 'both', needs: TAKES_MONEY, run: store },
          disconnect_membership: { needs: SELL_PERMISSION, run: disconnectMembership },
        },
        'action',
      ),
    },
    manage_paysmart_admin_fees: { ...FOR_CLIENTS, set: () => ADMIN_FEES },
    manage_paysmart_suspension: {
      needs: TAKES_MONEY,
      set: byMode({ [Gateway.ADD_ACTION]: suspend, remove: resume }, 'action'),
    },
  },
};
