import { html } from 'hono/html';
import type { Area } from '../core/area.ts';
import { page } from '../core/page.ts';

/** The web site's pages that a new business agrees to. */
export const legalPages: Area = {
  codes: {},
  routes: (app) => {
    app.get('/terms', (c) =>
      page(
        c,
        'Terms of Service',
        html`<p>
          This is a demo service for trying the app on your own machine. The business that runs the real
          service publishes its terms here.
        </p>`,
      ),
    );
    app.get('/privacy', (c) =>
      page(
        c,
        'Privacy Policy',
        html`<p>
          What you enter here stays in a file on your own machine. The business that runs the real service
          publishes its privacy policy here.
        </p>`,
      ),
    );
  },
};
