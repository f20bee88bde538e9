const STRIPE = ['https://js.stripe.com', 'https://*.js.stripe.com'];
const EZIDEBIT = 'https://*.ezidebit.com.au';
const VIDEOS = [
  'https://www.youtube.com',
  'https://www.youtube-nocookie.com',
  'https://player.vimeo.com',
  'https://www.brighteon.com',
];

/**
 * What the app's pages are served with: they run no script but their own and those of the payment providers, send nothing
 * elsewhere, and stand in nobody's frame. `service` is where the data comes from, when that is another address.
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
    // Icons are read from addresses that hold them.
    'connect-src': ["'self'", 'data:', 'blob:', service, 'https://api.stripe.com', EZIDEBIT],
    'frame-src': ["'self'", 'blob:', service, ...STRIPE, 'https://hooks.stripe.com', ...VIDEOS],
    // Browsers show a PDF in a frame by a plugin.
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
