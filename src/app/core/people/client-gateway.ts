import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { ClientModel } from './client.model';

export interface ClientGateway {
  readonly name: string;
  /** The gateway's route under "clients-payments". */
  readonly route: string;
  /** Set if the client uses a different gateway from the business's default. */
  readonly gateway: string;
}

const NONE: ClientGateway = { name: '', route: '', gateway: '' };

const GATEWAYS = new Map<string, ClientGateway>(
  Object.entries({
    [Gateway.STRIPE]: { ...NONE, name: 'Stripe', route: 'stripe' },
    [Gateway.EZIDEBIT]: { ...NONE, name: 'Ezidebit', route: 'ezidebit' },
    [Gateway.DEBITSUCCESS]: { ...NONE, name: 'Debitsuccess', route: 'debitsuccess' },
    [Gateway.PAYSMART]: { ...NONE, name: 'Paysmart', route: 'paysmart' },
    [Gateway.GOCARDLESS]: { ...NONE, name: 'GoCardless', route: 'gocardless' },
  }),
);

/**
 * Returns the gateway that a client uses. If the business has two, this depends on the client's stored
 * payment method.
 */
export function gatewayOf(gateway: string, client?: ClientModel): ClientGateway {
  if (gateway !== Gateway.STRIPE_GOCARDLESS) return GATEWAYS.get(gateway) ?? NONE;
  if (!client) return { ...NONE, name: 'Stripe and GoCardless' };
  const route = 'stripe-gocardless';
  switch (client.force_clientpay_type) {
    case Gateway.STRIPE:
      return { ...NONE, name: 'Stripe', route };
    case Gateway.GOCARDLESS:
      return { name: 'GoCardless', route, gateway: Gateway.GOCARDLESS };
    default:
      return { ...NONE, name: 'Stripe and GoCardless', route };
  }
}

/** Returns the type for a client's stored card or bank account, which depends on the business's gateway. */
export function payTypeOf(gateway: string, isCard: boolean, chosen: string | null): string | null {
  switch (gateway) {
    case Gateway.DEBITSUCCESS:
      return isCard
        ? Gateway.CLIENT_DEBITSUCCESS_CREDIT_CARD_TYPE
        : Gateway.CLIENT_DEBITSUCCESS_BANK_ACCOUNT_TYPE;
    case Gateway.EZIDEBIT:
      return isCard ? Gateway.CLIENT_EZIDEBIT_CREDIT_CARD_TYPE : Gateway.CLIENT_EZIDEBIT_BANK_ACCOUNT_TYPE;
    case Gateway.PAYSMART:
      return isCard ? Gateway.CLIENT_PAYSMART_CREDIT_CARD_TYPE : Gateway.CLIENT_PAYSMART_BANK_ACCOUNT_TYPE;
    case Gateway.STRIPE_GOCARDLESS:
      return chosen;
    default:
      return gateway || null;
  }
}
