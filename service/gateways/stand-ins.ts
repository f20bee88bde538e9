import { readFile } from 'node:fs/promises';
import type { Hono } from 'hono';
import type { Download } from '../core/area.ts';
import { pdfFile } from '../core/pdf.ts';

/** A client's contract with a provider. Nothing guards its address, so it names nobody and has no words of who asks. */
export const contractCalled = (name: string): Download => ({
  who: 'anybody',
  file: ({ id }) => {
    const title = `${name}${String(id)}`;
    return pdfFile(title, [{ title }]);
  },
});

/** Serves what stands in for a payment provider's browser script. */
export function serveScript(app: Hono, path: string, file: string): void {
  app.get(path, async (c) => {
    const script = await readFile(new URL(`scripts/${file}`, import.meta.url), 'utf8');
    return c.body(script, 200, { 'Content-Type': 'text/javascript', 'Cache-Control': 'no-cache' });
  });
}
