import type { Context as Call, Hono } from 'hono';
import { html } from 'hono/html';

type Markup = ReturnType<typeof html>;

/** A plain page for people, beside the data. */
export function page(c: Call, title: string, content: Markup): Response | Promise<Response> {
  return c.html(
    html`<!doctype html>
      <html lang="en">
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width" />
        <title>${title}</title>
        <style>
          body {
            max-width: 36rem;
            margin: 2rem auto;
            padding: 0 1rem;
            font: 1rem/1.5 system-ui;
          }
          article {
            border-top: 1px solid #ccc;
          }
          label,
          button {
            display: block;
            margin: 1rem 0;
          }
        </style>
        <h1>${title}</h1>
        ${content}
      </html>`,
  );
}

/** For pages that hold secrets: only this machine's own names lead there, no other page can show or read them. */
export function guardPages(app: Hono, path: string): void {
  app.use(path, async (c, next) => {
    if (!['127.0.0.1', 'localhost', '[::1]'].includes(new URL(c.req.url).hostname)) return c.notFound();
    await next();
    c.header('Cache-Control', 'no-store');
    c.header('X-Frame-Options', 'DENY');
    c.header('Referrer-Policy', 'no-referrer');
    return undefined;
  });
}
