import type { Environment } from './environment.type';

/** Client areas have names before it. */
const DOMAIN = location.host.replace(/^[^.]+\.(?=localhost\b)/, '');

/** The demo service answers on the address that the page came from, whatever its port. */
export const environment: Environment = {
  production: false,
  DOMAIN,
  BASE_URL: location.origin,
  API_URL: `${location.origin}/hapi`,
  WEB_APP_URL: location.origin,
  PAYPAL_URL: `${location.origin}/paypal`,
  BRAND: 'korvanta',
  IP_LOOKUP_URL: `${location.origin}/ip`,
  STRIPE_SCRIPT_URL: `${location.origin}/providers/stripe/v3/`,
  EZIDEBIT_SCRIPT_URL: `${location.origin}/providers/ezidebit/ezidebit_2_0_0.min.js`,
  EZIDEBIT_AGREEMENT_URL: 'https://example.com/ServiceAgreement/AU/DDR_Service_Agreement.html',
  GOCARDLESS_URL: 'https://example.com',
  STRIPE_URL: 'https://example.com',
  STRIPE_DASHBOARD_URL: 'https://example.com',
  PUSH_SENDER_ID: '000000000000',
};
