import { readFile } from 'node:fs/promises';
import type { Hono } from 'hono';
import type { Download } from '../core/area.ts';
import { pdfFile } from '../core/pdf.ts';

/** A client's contract with a provider. Anybody can open its address, so it contains no personal data. */
export const contractPdf = (name: string): Download => ({
  who: 'anybody',
  file: ({ id }) => {
    const title = `${name}${String(id)}`;
    return pdfFile(title, [{ title }]);
  },
});

/** Serves a replacement for a payment provider's browser script. */
export function serveScript(app: Hono, path: string, file: string): void {
  app.get(path, async (c) => {
    const script = await readFile(new URL(`scripts/${file}`, import.meta.url), 'utf8');
    return c.body(script, 200, { 'Content-Type': 'text/javascript', 'Cache-Control': 'no-cache' });
  });
}
