import { environment } from '../../../environments/environment';
import { WHAT_ENDS } from '../what-ends';

export interface GatewayCard {
  readonly title: string;
  readonly text: string;
  /** What "Learn more" opens. */
  readonly address: string;
  /** Asked before the provider is disconnected. Stripe has a dialog of its own. */
  readonly ask?: { readonly header: string; readonly message: string };
}

const FOR_GOOD = `All client Credit Card or Bank Account records will be removed forever. ${WHAT_ENDS}`;

const ask = (name: string, breaks: string, header = `Disconnect ${name}`) => ({
  header,
  message: `Are you sure you want to disconnect ${name}?${breaks}<b>Warning:</b> ${FOR_GOOD}`,
});
const ours = (path: string) => `${environment.BASE_URL}/integrations/${path}`;

/** What the settings page says of each provider. */
export const GATEWAY_CARDS = {
  stripe: {
    title: 'Stripe',
    text: 'The new standard in online payments.',
    address: `${environment.STRIPE_URL}/accept-payments/korvanta`,
  },
  debitsuccess: {
    title: 'Debitsuccess',
    text: 'Direct Debit – A total billing solution.',
    address: ours('debitsuccess'),
    ask: ask('Debitsuccess', '<br/><br/>'),
  },
  paysmart: {
    title: 'PaySmart',
    text: 'A full-suite Direct Debit billing service provider.',
    address: ours('paysmart'),
    ask: ask('Paysmart', '<br/><br/>'),
  },
  ezidebit: {
    title: 'Ezidebit',
    text: 'All your payment needs in one easy place.',
    address: ours('ezidebit'),
    ask: ask('Ezidebit', '<br/>'),
  },
  gocardless: {
    title: 'GoCardless',
    text: 'Direct Debit made for recurring payments.',
    address: ours('gocardless'),
    ask: ask('Gocardless', '<br/>', 'Disable GoCardless'),
  },
  paypal: {
    title: 'PayPal',
    text: 'Money for every moment.',
    address: `${environment.PAYPAL_URL}/`,
    ask: { header: 'Disconnect Paypal', message: 'Are you sure you want to disconnect Paypal?' },
  },
} as const satisfies Readonly<Record<string, GatewayCard>>;
