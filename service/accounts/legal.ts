import { html } from 'hono/html';
import type { Area } from '../core/area.ts';
import { page } from '../core/page.ts';

/** The web site's pages that a new business agrees to. */
const PAGES = [
  [
    '/terms',
    'Terms of Service',
    'This is a demo service for trying the app on your own machine. The business that runs the real service publishes its terms here.',
  ],
  [
    '/privacy',
    'Privacy Policy',
    'What you enter here stays in a file on your own machine. The business that runs the real service publishes its privacy policy here.',
  ],
] as const;

export const legalPages: Area = {
  codes: {},
  routes: (app) => {
    for (const [path, title, text] of PAGES) app.get(path, (c) => page(c, title, html`<p>${text}</p>`));
  },
};
