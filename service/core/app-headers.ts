const STRIPE = ['https://js.stripe.com', 'https://*.js.stripe.com'];
const EZIDEBIT = 'https://*.ezidebit.com.au';
const VIDEOS = [
  'https://www.youtube.com',
  'https://www.youtube-nocookie.com',
  'https://player.vimeo.com',
  'https://www.brighteon.com',
];

/**
 * Headers for the app's pages: they only run scripts of the app and the payment providers, only send data to known
 * addresses, and can't be embedded in other sites. `service` is the address of the service, if it differs from the
 * app's.
 */
export function appHeaders(service = ''): Readonly<Record<string, string>> {
  const policy = {
    'default-src': ["'self'"],
    'script-src': ["'self'", ...STRIPE, EZIDEBIT],
    'style-src': ["'self'", "'unsafe-inline'"],
    // Businesses put pictures from anywhere into their texts.
    'img-src': ["'self'", 'data:', 'blob:', 'https:'],
    'media-src': ["'self'", 'blob:', 'https:'],
    'font-src': ["'self'", 'data:'],
    // The app fetches its icons, which are data URLs.
    'connect-src': ["'self'", 'data:', 'blob:', service, 'https://api.stripe.com', EZIDEBIT],
    'frame-src': ["'self'", 'blob:', service, ...STRIPE, 'https://hooks.stripe.com', ...VIDEOS],
    // Browsers use a plugin to show a PDF in a frame.
    'object-src': ["'self'", 'blob:', service],
    'base-uri': ["'self'"],
    'form-action': ["'self'"],
    'frame-ancestors': ["'none'"],
  };
  const rules = Object.entries(policy).map(([name, sources]) => [name, ...sources.filter(Boolean)].join(' '));
  return {
    'Content-Security-Policy': rules.join('; '),
    'X-Frame-Options': 'DENY',
    'X-Content-Type-Options': 'nosniff',
    'Referrer-Policy': 'strict-origin-when-cross-origin',
  };
}
