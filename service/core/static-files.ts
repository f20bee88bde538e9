import { mkdirSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import type { Hono } from 'hono';
import { appHeaders } from './app-headers.ts';

/** The built app: its files, and for every address of one of its pages the start page. */
export function serveApp(app: Hono, folder: string): void {
  // The first build may still be running.
  mkdirSync(folder, { recursive: true });
  app.get(
    '*',
    serveStatic({
      root: folder,
      onFound: (path, c) => {
        // Bundles carry a digest of their content in the name; everything else may change under its name.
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
