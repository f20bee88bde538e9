import { readFile } from 'node:fs/promises';
import type { Hono } from 'hono';

/** Serves what stands in for a payment provider's browser script. */
export function serveScript(app: Hono, path: string, file: string): void {
  app.get(path, async (c) => {
    const script = await readFile(new URL(`scripts/${file}`, import.meta.url), 'utf8');
    return c.body(script, 200, { 'Content-Type': 'text/javascript', 'Cache-Control': 'no-cache' });
  });
}
