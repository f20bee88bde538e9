import { mkdirSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import type { Hono } from 'hono';
import { appHeaders } from './app-headers.ts';

/** Serves the files of the built app, and the start page for the address of every other page. */
export function serveApp(app: Hono, folder: string): void {
  // The first build may still be running.
  mkdirSync(folder, { recursive: true });
  app.get(
    '*',
    serveStatic({
      root: folder,
      onFound: (path, c) => {
        // The names of bundles contain a digest of their content. Other files can change under the same name.
        const isBundle = /-[\w-]{8}\.(?:css|js|woff2?)$/.test(path);
        c.header('Cache-Control', isBundle ? 'public, max-age=31536000, immutable' : 'no-cache');
        if (path.endsWith('.html'))
          for (const [name, value] of Object.entries(appHeaders())) c.header(name, value);
      },
    }),
  );
  app.get('*', async (c) => {
    if (extname(c.req.path)) return c.notFound();
    const page = await readFile(join(folder, 'index.html'), 'utf8').catch(() => null);
    if (page === null) return c.text('The app has not been built yet.', 404);
    return c.html(page, 200, { ...appHeaders(), 'Cache-Control': 'no-cache' });
  });
}
