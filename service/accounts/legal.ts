/*
 * Serves the terms and the privacy policy as simple web pages. Each entry of `PAGES` becomes a GET
 * route with its text in one paragraph, so a new page only needs a new entry.
 */
import { html } from 'hono/html';
import type { Area } from '../core/area.ts';
import { page } from '../core/page.ts';

/** The website's legal pages. */
const PAGES = [
  [
    '/terms',
    'Terms of Service',
    'This is a demo for trying the app on your own computer. In the live app, the business that runs it publishes its terms here.',
  ],
  [
    '/privacy',
    'Privacy Policy',
    'What you enter here stays in a file on your own computer. In the live app, the business that runs it publishes its privacy policy here.',
  ],
] as const;

export const legalPages: Area = {
  codes: {},
  routes: (app) => {
    for (const [path, title, text] of PAGES) app.get(path, (c) => page(c, title, html`<p>${text}</p>`));
  },
};
