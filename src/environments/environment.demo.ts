import type { Environment } from './environment.type';

/** The demo service answers on the address that the page came from, whatever its port. */
export const environment: Environment = {
  production: false,
  DOMAIN: location.host,
  BASE_URL: location.origin,
  API_URL: `${location.origin}/hapi`,
  PAYPAL_URL: `${location.origin}/paypal`,
  BRAND: 'korvanta',
  IP_LOOKUP_URL: `${location.origin}/ip`,
  STRIPE_SCRIPT_URL: `${location.origin}/providers/stripe/v3/`,
  EZIDEBIT_SCRIPT_URL: `${location.origin}/providers/ezidebit/ezidebit_2_0_0.min.js`,
  PUSH_SENDER_ID: '000000000000',
};
