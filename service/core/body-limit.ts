import type { Context as Call, MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import type { Service } from './context.ts';
import { SessionEnded } from './refusal.ts';

const MB = 1024 * 1024;
/** Limit without a session: enough for a filled-in form with a signature. */
const FOR_VISITORS = 4 * MB;
/** The app sends the token first, both in JSON and in forms with files. */
const TOKEN = /"token"(?::\s*"|\r\n\r\n)(\w+)/;
const START = 1000;

/** Reads the rest of the request without keeping it. If it were cut off, browsers would miss the answer. */
async function discardBody(c: Call): Promise<void> {
  const { body } = c.req.raw;
  if (body && !body.locked) await body.pipeTo(new WritableStream());
}

/** The limit for addresses that take no files. */
export const visitorLimit = bodyLimit({
  maxSize: FOR_VISITORS,
  onError: async (c) => {
    await discardBody(c);
    return c.text('Too large', 413);
  },
});

/** Only signed-in users can send large requests. Otherwise anyone could fill the memory of the service. */
export function dataLimit(
  service: Service,
  most: { readonly maxMB: number; readonly onError: (c: Call) => Response },
): MiddlewareHandler {
  const forVisitors = bodyLimit({
    maxSize: FOR_VISITORS,
    onError: async (c) => {
      await discardBody(c);
      throw new SessionEnded();
    },
  });
  const forUsers = bodyLimit({ maxSize: most.maxMB * MB, onError: most.onError });
  return async (c, next) => {
    const isLarge = Number(c.req.header('Content-Length') ?? Infinity) > FOR_VISITORS;
    const [, token] = (isLarge && TOKEN.exec(await startOf(c))) || [];
    return (service.accounts.session(token) ? forUsers : forVisitors)(c, next);
  };
}

/** Reads the start of the body and leaves all of it to be read again. */
async function startOf(c: Call): Promise<string> {
  const [first, whole] = c.req.raw.body?.tee() ?? [];
  if (!first || !whole) return '';
  c.req.raw = new Request(c.req.raw, { body: whole });
  const reader = first.getReader();
  let start = '';
  while (start.length < START) {
    const { done, value } = await reader.read();
    if (done) break;
    start += Buffer.from(value).toString('latin1');
  }
  void reader.cancel();
  return start;
}
