/*
 * Answers the app's requests about a client's card or bank account at Ezidebit and serves the
 * script that the app loads for it. Add and replace run the same handler, which reads the card or
 * account from the request, carries over the agreement date and hands both to the shared payment
 * method store. That store keeps one method per client here, so reading takes the first one found.
 */
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area, Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, dayText } from '../core/dates.ts';
import { ORIGIN_PLACEHOLDER } from '../core/files.ts';
import { byMode } from '../core/list.ts';
import type { Fields } from '../core/values.ts';
import { FOR_CLIENTS, requestedPayer, paymentMethodsOf } from '../finances/stored-payment-methods.ts';
import type { PaymentMethod } from '../finances/stored-payment-methods.ts';
import { serveScript } from './stand-ins.ts';
import { accountIn, cardIn, removePaymentMethods, storePaymentMethod } from './gateway-payment-methods.ts';

const { EZIDEBIT } = Gateway;

/** The client's data at Ezidebit. The key is public. */
export function ezidebitData(context: Context, clientId: string): object {
  const [method] = paymentMethodsOf(context, clientId, EZIDEBIT);
  return {
    credit_card: method?.card ?? undefined,
    direct_debit: method?.account ?? undefined,
    clientpay_ezidebit_service_agreement_date: method?.extra['agreed'] ?? '',
    customerFees: {
      'Direct Debit Card Account': [
        { FeeName: 'Visa and MasterCard', FeeAmount: '1.65%, at least $0.88' },
        { FeeName: 'American Express', FeeAmount: '4.40%' },
        { FeeName: 'Failed payment', FeeAmount: '$14.80' },
      ],
      'Direct Debit Bank Account': [
        { FeeName: 'Each payment', FeeAmount: '$0.88' },
        { FeeName: 'Failed payment', FeeAmount: '$14.80' },
      ],
    },
    ezidebit_endpoint: `${ORIGIN_PLACEHOLDER}/providers/ezidebit/`,
    ezidebit_public_key: 'demo-public-key',
  };
}

/**
 * The id is filled up to eight digits: '42' gives KV00000042, and a longer id stays whole. The
 * clients' own code passes an empty request, so the payer then comes from the context alone.
 */
const reference = (context: Context, request: Fields) => ({
  ezi_ref: `KV${requestedPayer(context, request).id.padStart(8, '0')}`,
});

/**
 * A method read as a card leaves the account null in the store, and the other way round, so adding
 * a bank account also drops a stored card.
 */
const storeMethod =
  (readMethod: (request: Fields) => Partial<PaymentMethod>): Handler =>
  (request, context) => {
    const { id: client_id } = requestedPayer(context, request);
    // Keep the date of the first agreement.
    const agreed = paymentMethodsOf(context, client_id, EZIDEBIT)[0]?.extra['agreed'];
    // The old date has to be read before storePaymentMethod, which removes the earlier record.
    // After a delete there is none, so the next agreement gets the current day.
    const extra = { agreed: agreed ?? dayText(dayOf(context.now)) };
    storePaymentMethod(context, { client_id, gateway: EZIDEBIT, extra, ...readMethod(request) });
  };
const storeCard = storeMethod((request) => ({ card: cardIn(request) }));
const storeAccount = storeMethod((request) => ({ account: accountIn(request) }));

export const ezidebit: Area = {
  codes: {
    client_get_ezidebit_ref: { who: 'client', get: (_request, context) => reference(context, {}) },
    pt_get_ezidebit_ref: { ...FOR_CLIENTS, get: (request, context) => reference(context, request) },
    manage_ezidebit: {
      ...FOR_CLIENTS,
      set: byMode({
        [Gateway.GET_ACTION]: (request, context) => ({
          success: ezidebitData(context, requestedPayer(context, request).id),
        }),
        [Gateway.ADD_ACTION]: storeCard,
        [Gateway.REPLACE_ACTION]: storeCard,
        [Gateway.DELETE_ACTION]: {
          needs: TrainerConstants.CLIENTS_PERMISSION,
          // Besides the permission above, removePaymentMethods demands the right to take money
          // from anyone who isn't a client, and a connected provider.
          run: (request, context) =>
            removePaymentMethods(context, requestedPayer(context, request).id, EZIDEBIT),
        },
      }),
    },
    manage_ezidebit_bank_account: {
      ...FOR_CLIENTS,
      set: byMode({ [Gateway.ADD_ACTION]: storeAccount, [Gateway.REPLACE_ACTION]: storeAccount }),
    },
  },
  routes: (app) => serveScript(app, '/providers/ezidebit/ezidebit_2_0_0.min.js', 'ezidebit.js'),
};
