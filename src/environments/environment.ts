import type { Environment } from './environment.type';

/** The web domain of the service that this build talks to. Set it before building the app for a business. */
const DOMAIN = 'korvanta.example.com';

/** Build settings. `environment.demo.ts` stands in for them when the app runs on its own demo service. */
export const environment: Environment = {
  production: true,
  DOMAIN,
  BASE_URL: `https://${DOMAIN}`,
  API_URL: `https://${DOMAIN}/hapi`,
  WEB_APP_URL: `https://${DOMAIN}`,
  PAYPAL_URL: 'https://www.paypal.com',
  BRAND: 'korvanta',
  IP_LOOKUP_URL: `https://${DOMAIN}/ip`,
  STRIPE_SCRIPT_URL: 'https://js.stripe.com/v3/',
  EZIDEBIT_SCRIPT_URL: 'https://static.ezidebit.com.au/javascriptapi/js/ezidebit_2_0_0.min.js',
  EZIDEBIT_AGREEMENT_URL: 'https://static.ezidebit.com.au/ServiceAgreement/AU/DDR_Service_Agreement.html',
  GOCARDLESS_URL: 'https://gocardless.com',
  STRIPE_URL: 'https://stripe.com',
  STRIPE_DASHBOARD_URL: 'https://dashboard.stripe.com',
  PUSH_SENDER_ID: '000000000000',
};
