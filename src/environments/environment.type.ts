/** The build settings of the app. */
export interface Environment {
  /** Switches on the offline cache. */
  readonly production: boolean;
  /** The service's web domain. A business's client area is a sub-domain of it. */
  readonly DOMAIN: string;
  readonly BASE_URL: string;
  readonly API_URL: string;
  /** The web interface for browsers, which serves the contracts of direct debits. */
  readonly WEB_APP_URL: string;
  readonly PAYPAL_URL: string;
  /** Default brand name, used when the app's bundle identifier yields none. */
  readonly BRAND: string;
  /** Answers a plain GET with {"ip": ...}, the caller's public address. */
  readonly IP_LOOKUP_URL: string;
  /** The providers' browser scripts are loaded only when a payment form opens. */
  readonly STRIPE_SCRIPT_URL: string;
  readonly EZIDEBIT_SCRIPT_URL: string;
  /** The debit provider's published Direct Debit Request service agreement. */
  readonly EZIDEBIT_AGREEMENT_URL: string;
  /** The bank debit provider's web site, which has its privacy notice. */
  readonly GOCARDLESS_URL: string;
  /** The card provider's web site, and the one where businesses see their account. */
  readonly STRIPE_URL: string;
  readonly STRIPE_DASHBOARD_URL: string;
  /** The sender of the push account. While it is all zeros the app leaves push notifications out. */
  readonly PUSH_SENDER_ID: string;
}
