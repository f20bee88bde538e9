/*
 * Serves the requests about a client's Debitsuccess payment method, from storing or removing it to
 * the contract for direct debits. Requests about schedules, categories and suspensions are passed
 * to the handlers for collecting. The handlers defined here determine the client through
 * requestedPayer, as both staff and clients may send such requests. Storing a method can also link
 * a membership, start recurring payments and complete a purchase, in that order. The data for the
 * form combines the stored method, the client's record and the collected payments.
 */
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import type { Area, Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { byMode } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { fieldsOf, readSentFields, text } from '../core/values.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import {
  endingOf,
  FOR_CLIENTS,
  requestedPayer,
  paymentMethodsOf,
} from '../finances/stored-payment-methods.ts';
import { send } from '../messaging/send.ts';
import { linkMembership } from '../packages/membership-changes.ts';
import {
  addSchedule,
  addSuspension,
  collectedByDebitsuccess,
  setUpPayments,
  noteSuspension,
  removeSuspension,
  saveCategory,
  suspendSchedule,
} from './debitsuccess-collecting.ts';
import { contractPdf } from './stand-ins.ts';
import {
  purchaseFor,
  methodIn,
  methodOf,
  removePaymentMethods,
  storePaymentMethod,
} from './gateway-payment-methods.ts';

const { DEBITSUCCESS, EZIDEBIT, PAYSMART } = Gateway;
/** Providers whose clients get a contract for direct debits. */
const BY_CONTRACT: readonly string[] = [DEBITSUCCESS, EZIDEBIT, PAYSMART];
/**
 * The id may consist of digits only, so other paths don't match this download.
 */
const CONTRACT = '/pts/clientpaycontracts/getcontractpdf/contract_id/:id{[0-9]+}';

/**
 * The keys are the names of the request's fields, and the texts are their labels in the form. Both
 * the form's data and the saving of a method use this list, so a field added here is also stored.
 */
const FIELDS = {
  address: 'Address',
  city: 'Suburb',
  [Gateway.STATE_EXTRA_FIELD_KEY]: 'State',
  zip: 'Postcode',
  [Gateway.MOBILE_EXTRA_FIELD_KEY]: 'Mobile phone',
} as const;

/**
 * The method is inserted into the markup as it is. Pass fixed words, as the callers do, and not
 * text that somebody has entered.
 */
const termsOf = (method: string) => `
  <p>Debitsuccess collects your payments from this ${method} on behalf of the business.</p>
  <p><label><input type="checkbox" /> I authorise payments from this ${method}</label></p>
  <p><label><input type="checkbox" /> I have read the <a href="https://example.com/debitsuccess/terms">terms and conditions</a></label></p>`;

/** The client's data at Debitsuccess. */
export function debitsuccessData(context: Context, clientId: string): object {
  // Undefined if the client has no method yet. The result then lacks the customer's data but still
  // has the fields and terms needed to add a method.
  const [payMethod] = paymentMethodsOf(context, clientId, DEBITSUCCESS);
  const client = context.clients.get(clientId);
  const { address, city, state, zip, phone1: mobile } = client;
  // The account reference pads the client's id to six digits, so 42 becomes DS000042, and a longer
  // id is kept whole. Among the extra fields, those saved with the payment method come last and
  // override the client's record.
  return {
    ...(payMethod && {
      clientpay_data: methodOf(payMethod),
      ds_customer: {
        AccountReferenceNo: `DS${clientId.padStart(6, '0')}`,
        Term: 12,
        TermType: 'Months',
        DateAccountStarted: payMethod.extra['started'],
        Paymethod: {
          AccountHolder: payMethod.card?.name ?? payMethod.account?.account_name,
          AccountNo: `XXXX${endingOf(payMethod) ?? ''}`,
          CreditCardType: payMethod.extra['brand'] ?? '',
        },
      },
    }),
    ...collectedByDebitsuccess(context, clientId),
    debitsuccess_allow_sub_accounts: 0,
    debitsuccess_default_extra_client_fields: FIELDS,
    debitsuccess_clientpay_extra_fields: {
      address,
      city,
      state,
      zip,
      mobile,
      ...fieldsOf(payMethod?.extra['fields']),
    },
    debitsuccess_terms_credit_card: termsOf('card'),
    debitsuccess_terms_direct_debit: termsOf('bank account'),
    debitsuccess_agreed_notice: 'Debitsuccess will appear on your statement.',
  };
}

/**
 * Serves both adding and replacing a method. What differs is decided by whether the client already
 * has one.
 */
const store: Handler = (request, context) => {
  const { id: client_id } = requestedPayer(context, request);
  // Must be read before the new method is stored. Afterwards, it would no longer tell whether the
  // client had a method before this request.
  const [previous] = paymentMethodsOf(context, client_id, DEBITSUCCESS);
  // The brand is taken out because it is kept among the extra values and not with the method
  // itself.
  const { brand, ...method } = methodIn(request);
  const purchase = purchaseFor(context, request, previous);
  // Starting from the previous extra values preserves the payment category when a method is
  // replaced. The start day is kept as well: a method from 2026-03-10 that is replaced in May
  // still shows 2026-03-10. Brand and contact fields come from the new request.
  storePaymentMethod(context, {
    client_id,
    gateway: DEBITSUCCESS,
    ...method,
    extra: {
      ...previous?.extra,
      brand,
      started: previous?.extra['started'] ?? dayOf(context.now),
      fields: readSentFields(request, Object.keys(FIELDS), text),
    },
  });
  // For staff only. If a client sends these fields, they are ignored, so clients can't link
  // memberships or start recurring payments this way.
  if (!context.isClient && request['membership_client_id']) linkMembership(request, context);
  if (!context.isClient && request['payment_amount']) {
    // The method was added in another window, or by a save whose reply was lost. Don't set up the payments twice.
    if (previous) throw refuse('A payment method has already been added. Please refresh the page.');
    setUpPayments(request, context, client_id);
  }
  // Comes last, when the method to be charged has been stored. There may be no purchase.
  purchase?.sellAndCollect();
};

const needs = TrainerConstants.CLIENTS_PERMISSION;

export const debitsuccess: Area = {
  codes: {
    manage_debitsuccess: {
      ...FOR_CLIENTS,
      set: byMode(
        {
          [Gateway.GET_ACTION]: (request, context) => ({
            success: debitsuccessData(context, requestedPayer(context, request).id),
          }),
          [Gateway.ADD_ACTION]: store,
          [Gateway.REPLACE_ACTION]: store,
          // Schedules and suspensions are expected to be gone afterwards too, even if the client
          // adds a new method.
          [Gateway.DELETE_ACTION]: (request, context) =>
            removePaymentMethods(context, requestedPayer(context, request).id, DEBITSUCCESS),
        },
        'action',
      ),
    },
    debitsuccess_payment_category: { needs, set: saveCategory },
    debitsuccess_recurring_payment: { needs: TAKES_MONEY, set: addSchedule },
    debitsuccess_recurring_suspend: { needs, set: suspendSchedule },
    manage_debitsuccess_suspension: {
      needs,
      set: byMode({
        [Gateway.ADD_ACTION]: { needs: TAKES_MONEY, run: addSuspension },
        save_note: noteSuspension,
        delete: { needs: TAKES_MONEY, run: removeSuspension },
      }),
    },
    // Further accounts of a client. The provider only opens them on request, so there are none here.
    debitsuccess_sub_accounts: {
      ...FOR_CLIENTS,
      // The payer is looked up although the result isn't used, so that a request for a client who
      // may not be accessed is refused and not answered with an empty list.
      get: (request, context) => {
        requestedPayer(context, request);
        return [];
      },
    },
    get_client_debitsuccess_contract: {
      ...FOR_CLIENTS,
      // Uses the business's current gateway instead of Debitsuccess, as other providers have
      // contracts too. The ids are those of the stored payment methods, and a gateway without
      // contracts gives an empty list.
      get: (request, context) => {
        const { id: client } = requestedPayer(context, request);
        const gateway = context.business.payment_gateway ?? '';
        return BY_CONTRACT.includes(gateway)
          ? paymentMethodsOf(context, client, gateway).map(({ id }) => ({ id }))
          : [];
      },
    },
    email_contract: {
      ...FOR_CLIENTS,
      // The result of sending is checked, so the sender learns that no email went out instead of
      // seeing a success.
      set: (request, context) => {
        const client = requestedPayer(context, request);
        const message = {
          type: 'email',
          subject: 'Direct Debit Request',
          text: markup`Dear ${fullName(client)}, your Direct Debit Request has been activated.`,
        } as const;
        if (!send(context, client, message)) throw refuse('No email address has been set for this client');
      },
    },
  },
  downloads: { [CONTRACT]: contractPdf('Direct Debit Request ') },
};
