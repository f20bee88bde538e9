/** Requests that the service answers without a session. Their replies contain no private data. */
export const SESSIONLESS_CODES: readonly string[] = [
  'load_branding_data',
  'sso_setup_client_login',
  'remembered_users',
  'rememberme_restore',
  'rememberme_clear',
  'register_business',
  'reset_password',
  'check_client_area',
  'signup_client_details',
  'signup_client_data',
  'signup_client',
  'countries',
  'states',
  'signup_currencies',
  'country_by_ip',
];
