/*
 * Answers a signed-in client's request for the data of their payment form. The stored methods are
 * narrowed to this client and the business's gateway, and the gateway's own function then adds
 * what its form needs. A gateway without such a function still gets the general fields.
 */
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { paymentMethods } from '../finances/stored-payment-methods.ts';
import { accountOf } from '../finances/account-of.ts';
import { debitsuccessData } from './debitsuccess.ts';
import { ezidebitData } from './ezidebit.ts';
import { stripeData } from './stripe.ts';

/** By gateway, the client's data for the form that adds a payment method. */
const DATA = new Map<string, (context: Context, clientId: string) => object>(
  Object.entries({
    [Gateway.STRIPE]: stripeData,
    [Gateway.STRIPE_GOCARDLESS]: stripeData,
    [Gateway.EZIDEBIT]: ezidebitData,
    [Gateway.DEBITSUCCESS]: debitsuccessData,
  }),
);

export const clientPaymethods: Area = {
  codes: {
    client_load_paymethods: {
      who: 'client',
      get: (_request, context) => {
        const gateway = context.business.payment_gateway ?? '';
        const clientId = accountOf(context, context.self);
        const methods = paymentMethods(context).where(
          (method) => method.client_id === clientId && gateway.includes(method.gateway),
        );
        // The gateway's data is spread last, so it overrides a general field of the same name.
        // Without a gateway, the name is sent as null and the lookup adds nothing.
        return {
          paymethod_data: {
            gateway_name: gateway || null,
            card_data: methods.findLast(({ card }) => card)?.card,
            bank_account_data: methods.findLast(({ account }) => account)?.account,
            is_disabled_debitsuccess_gateway_for_non_store: 0,
            ...DATA.get(gateway)?.(context, clientId),
          },
        };
      },
    },
  },
};
