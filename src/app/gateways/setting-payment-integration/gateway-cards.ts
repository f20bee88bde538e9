/*
 * Holds the fixed texts, the "Learn more" address and the disconnect question of each provider,
 * keyed by the name that a card gets as its gateway input. Small helpers build the parts that
 * repeat. The table is built once when the module loads, so the environment's addresses are read
 * at that moment.
 */
import { environment } from '@environment';
import { DISCONNECT_WARNING } from '../method-removal-warning';

/**
 * The table is checked against this type but keeps its literal keys, from which the card component
 * derives the type of its gateway input.
 */
export interface GatewayCard {
  readonly title: string;
  readonly text: string;
  /** The page that "Learn more" opens. */
  readonly address: string;
  /** The question before disconnecting the provider. Stripe has its own dialog. */
  readonly ask?: { readonly header: string; readonly message: string };
}

const CONSEQUENCES = `All client Credit Card or Bank Account records will be removed forever. ${DISCONNECT_WARNING}`;

/**
 * The header follows from the name unless one is passed: 'Ezidebit' gives "Disconnect Ezidebit",
 * while GoCardless passes "Disable GoCardless". The message contains HTML, with breaks placed
 * between the question and the warning, so the dialog has to render it as markup.
 */
const ask = (name: string, breaks: string, header = `Disconnect ${name}`) => ({
  header,
  message: `Are you sure you want to disconnect ${name}?${breaks}<b>Warning:</b> ${CONSEQUENCES}`,
});
const integrationPage = (path: string) => `${environment.BASE_URL}/integrations/${path}`;

/** Texts about each provider on the settings page. */
export const GATEWAY_CARDS = {
  stripe: {
    title: 'Stripe',
    text: 'The new standard in online payments.',
    address: `${environment.STRIPE_URL}/accept-payments/korvanta`,
  },
  debitsuccess: {
    title: 'Debitsuccess',
    text: 'Direct Debit – A total billing solution.',
    address: integrationPage('debitsuccess'),
    ask: ask('Debitsuccess', '<br/><br/>'),
  },
  paysmart: {
    title: 'PaySmart',
    text: 'A full-suite Direct Debit billing service provider.',
    address: integrationPage('paysmart'),
    ask: ask('Paysmart', '<br/><br/>'),
  },
  ezidebit: {
    title: 'Ezidebit',
    text: 'All your payment needs in one easy place.',
    address: integrationPage('ezidebit'),
    ask: ask('Ezidebit', '<br/>'),
  },
  gocardless: {
    title: 'GoCardless',
    text: 'Direct Debit made for recurring payments.',
    address: integrationPage('gocardless'),
    ask: ask('Gocardless', '<br/>', 'Disable GoCardless'),
  },
  paypal: {
    title: 'PayPal',
    text: 'Money for every moment.',
    address: `${environment.PAYPAL_URL}/`,
    ask: { header: 'Disconnect Paypal', message: 'Are you sure you want to disconnect Paypal?' },
  },
} as const satisfies Readonly<Record<string, GatewayCard>>;
