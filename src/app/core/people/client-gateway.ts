import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { ClientModel } from './client.model';

export interface ClientGateway {
  readonly name: string;
  /** The gateway's page under "clients-payments". */
  readonly route: string;
  /** Set when the client's gateway is another than the business's. */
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

/** The gateway as the client uses it. A business with two gateways leaves the choice to what the client has stored. */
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

/** The type under which a client's stored card or bank account counts, by the business's gateway. */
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
