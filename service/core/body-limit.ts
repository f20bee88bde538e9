import type { Context as Call, MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import type { Service } from './context.ts';
import { SessionEnded } from './refusal.ts';

const MB = 1024 * 1024;
/** Before anybody has signed in: a filled-in form with its signature. */
const FOR_VISITORS = 4 * MB;
/** The app begins with the token, in JSON as in a form with files. */
const TOKEN = /"token"(?::\s*"|\r\n\r\n)(\w+)/;
const START = 1000;

/** Keeps none of the request. Cut off while they send it, browsers wouldn't hear the answer. */
async function passOver(c: Call): Promise<void> {
  const { body } = c.req.raw;
  if (body && !body.locked) await body.pipeTo(new WritableStream());
}

/** For what visitors send alone. */
export const smallBody = bodyLimit({
  maxSize: FOR_VISITORS,
  onError: async (c) => {
    await passOver(c);
    return c.text('Too large', 413);
  },
});

/** Nobody fills the memory of the service: only who has signed in sends as much as a document takes. */
export function dataBody(
  service: Service,
  most: { readonly maxMB: number; readonly onError: (c: Call) => Response },
): MiddlewareHandler {
  const forVisitors = bodyLimit({
    maxSize: FOR_VISITORS,
    onError: async (c) => {
      await passOver(c);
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

/** Leaves the whole to be read afterwards. */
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
