/*
 * Renders small standalone pages and limits the paths that serve them to names of this machine.
 * `page` puts a title and content into a complete document with its styles inline, so it needs no
 * other files. `guardPages` adds a middleware that checks the host before a handler runs and sets
 * headers on the response afterwards. Hono runs middleware and handlers in the order in which they
 * were added, so call it before adding the routes under `path`.
 */
import type { Context as Call, Hono } from 'hono';
import { html } from 'hono/html';

/**
 * A plain string doesn't have this type, so content has to come from `html`, which escapes the
 * values put into it.
 */
type Markup = ReturnType<typeof html>;

/** A simple web page outside the app. */
export function page(c: Call, title: string, content: Markup): Response | Promise<Response> {
  // `title` is escaped in both places, while `content` is already marked as escaped and goes in
  // unchanged.
  return c.html(
    html`<!doctype html>
      <html lang="en">
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width" />
        <title>${title}</title>
        <style>
          :root {
            color-scheme: light dark;
            --text-2: light-dark(#676b75, #a7afbc);
            --line: light-dark(#e2e5ea, #2b3038);
            --ink: light-dark(#7956ec, #a487ff);
          }
          body {
            max-width: 432px;
            margin: 0 auto;
            padding: 40px 24px;
            background: light-dark(#fff, #111419);
            color: light-dark(#2e3947, #eceff4);
            font-family: Lato, system-ui, sans-serif;
            line-height: 22px;
          }
          h1 {
            margin: 0 0 20px;
            font-size: 34px;
            font-weight: 900;
            line-height: 40px;
            letter-spacing: -0.02em;
          }
          h2 {
            margin: 0;
            font-size: 18px;
          }
          article {
            padding: 16px 0;
            border-top: 1px solid var(--line);
          }
          small,
          label {
            color: var(--text-2);
            font-size: 13px;
          }
          p {
            margin: 8px 0;
          }
          a {
            color: var(--ink);
            font-weight: 700;
            text-decoration: none;
          }
          label {
            display: block;
            margin-top: 12px;
            font-weight: 700;
          }
          input,
          button {
            font: inherit;
            font-size: 17px;
          }
          input {
            display: block;
            box-sizing: border-box;
            width: 100%;
            padding: 4px 0 10px;
            border: 0;
            border-bottom: 1px solid var(--line);
            outline: 0;
            background: none;
            color: light-dark(#2e3947, #eceff4);
            font-weight: 400;
            line-height: 24px;
          }
          input:focus {
            border-color: var(--ink);
          }
          button {
            width: 100%;
            height: 50px;
            margin-top: 32px;
            border: 0;
            border-radius: 14px;
            background: linear-gradient(100deg in oklab, #7956ec, #3f72cf);
            color: #fff;
            font-weight: 700;
          }
        </style>
        <h1>${title}</h1>
        ${content}
      </html>`,
  );
}

/** The names of this machine, including those of client areas. */
const OWN_NAME = /^(?:127\.0\.0\.1|\[::1\]|(?:[a-z\d-]+\.)?localhost)$/;

/** For pages with secrets: they only open under a name of this machine, and other sites can't embed or read them. */
export function guardPages(app: Hono, path: string): void {
  app.use(path, async (c, next) => {
    // `hostname` has no port but keeps the brackets of an IPv6 address, as the pattern expects.
    // "shop.localhost" passes and "a.b.localhost" doesn't. Returning before `next` means that the
    // handler never runs.
    if (!OWN_NAME.test(new URL(c.req.url).hostname)) return c.notFound();
    await next();
    // Set after `next`, so that they end up on the response that the handler made. In turn, they
    // keep the page out of caches, out of frames, and its address out of the requests that its
    // links cause.
    c.header('Cache-Control', 'no-store');
    c.header('X-Frame-Options', 'DENY');
    c.header('Referrer-Policy', 'no-referrer');
    // With nothing returned, Hono keeps the handler's response.
    return undefined;
  });
}
