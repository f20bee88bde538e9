/*
 * Builds the service's HTTP app: middleware first, then the login, data, file and area routes, and
 * last a 404 for whatever is left under the two prefixes. Hono runs matching handlers in the order
 * they were registered, so the order of the calls in `routesOf` matters. `readBody` swaps the
 * request's own origin for a placeholder in JSON bodies, and `reply` puts the current origin back,
 * so addresses in the data don't depend on host or port. Logins and data calls share one guard,
 * and errors that a handler lets through end in `onError`.
 */
import { getConnInfo } from '@hono/node-server/conninfo';
import { Hono } from 'hono';
import type { Context as Call } from 'hono';
import { except } from 'hono/combine';
import { compress } from 'hono/compress';
import { cors } from 'hono/cors';
import { guessGuard, LOGIN } from './accounts/guesses.ts';
import { login } from './accounts/login.ts';
import { areas } from './areas.ts';
import { checkRights } from './core/access.ts';
import type { Upload } from './core/area.ts';
import { dataLimit, visitorLimit } from './core/body-limit.ts';
import { Context } from './core/context.ts';
import type { Service } from './core/context.ts';
import { fileResponse, FILES_PATH, ORIGIN_PLACEHOLDER } from './core/files.ts';
import { answer, codesOf } from './core/protocol.ts';
import type { Verb } from './core/protocol.ts';
import { Refusal, SessionEnded } from './core/refusal.ts';
import { fieldsOf } from './core/values.ts';
import type { Fields } from './core/values.ts';

export const HOST = '127.0.0.1';
const MAX_MB = 40;
const TOO_LARGE = `You can send up to ${MAX_MB} MB at once.`;

type Guard = ReturnType<typeof guessGuard>;

/** The addresses of the service. Before each request, `runDueWork` does the scheduled work. */
export function routesOf(
  service: Service,
  runDueWork: () => void,
  wait?: (ms: number) => Promise<unknown>,
): Hono {
  const app = new Hono();
  // Also compresses the app, which then loads in less than half the time on a slow connection.
  app.use(compress());
  // With no options, `cors` allows any origin and answers preflight requests itself. It has to
  // come before the fallback below, which would give an OPTIONS request a 404.
  for (const path of ['/hapi/*', '/pts/*', '/ip']) app.use(path, cors());
  const data = '/hapi/data/:verb/:code/';
  app.use(data, dataLimit(service, { maxMB: MAX_MB, onError: tooLarge }));
  // Data addresses are left out because `dataLimit` covers them; otherwise a large upload would
  // have to pass both limits.
  app.use(except(data, visitorLimit));
  // Comes after the limits, so a request that they answer themselves doesn't get as far as the
  // scheduled work.
  app.use('/hapi/*', async (_call, next) => {
    runDueWork();
    await next();
  });
  const guard = guessGuard(service, wait);
  addSessions(app, service, guard);
  addData(app, service, guard);
  addFiles(app, service);
  for (const area of areas) area.routes?.(app, service);
  app.get('/ip', (c) => c.json({ ip: HOST }));
  // Must stay behind every other route, as it matches all methods. It also keeps unknown addresses
  // under these prefixes from reaching anything that the caller adds to the app afterwards.
  for (const path of ['/hapi/*', '/pts/*']) app.all(path, (c) => c.notFound());
  // The text of a `Refusal` is meant for the user and is sent as it is. Unexpected errors are only
  // logged, and the reply gives no details.
  app.onError((error, c) => {
    if (error instanceof SessionEnded) return c.text('Login session has expired', 401);
    if (error instanceof Refusal) return c.text(error.message, 400);
    console.error(error);
    return c.text('Something went wrong', 500);
  });
  return app;
}

function addSessions(app: Hono, service: Service, guard: Guard): void {
  app.post('/hapi/login/', async (c) => {
    const body = await readBody(c);
    if (!body) return c.text('Not JSON', 400);
    return reply(c, await guard(LOGIN, sourceOf(c), body, () => login(service, body)));
  });
  app.post('/hapi/logout/', async (c) => {
    const body = await readBody(c);
    service.accounts.end(body?.['token']);
    return reply(c, { message: 'success', result: { success: true } });
  });
}

function addData(app: Hono, service: Service, guard: Guard): void {
  const codes = codesOf(areas);
  // The pattern admits just these three verbs, which is what makes the cast to `Verb` below hold.
  // Something like `put` doesn't match and ends in the fallback's 404.
  app.post('/hapi/data/:verb{get|set|delete}/:code/', async (c) => {
    const { verb, code: name } = c.req.param();
    const isForm = c.req.header('Content-Type')?.startsWith('multipart/form-data');
    const { body, uploads } = isForm ? await readForm(c) : { body: await readBody(c), uploads: undefined };
    if (!body) return c.text('Not JSON', 400);
    const envelope = await guard(name, sourceOf(c), body, () =>
      answer(service, codes, verb as Verb, name, body, uploads),
    );
    return envelope ? reply(c, envelope) : c.notFound();
  });
}

/** Serves uploaded files, and documents that the areas create on request. */
function addFiles(app: Hono, service: Service): void {
  app.get(`${FILES_PATH}:name`, (c) => {
    const file = service.files.find(c.req.param('name'));
    return file ? fileResponse(file, true) : c.notFound();
  });
  for (const [path, download] of areas.flatMap((area) => Object.entries(area.downloads ?? {}))) {
    app.get(path, async (c) => {
      const { t, hapi_token, ...request } = c.req.query();
      try {
        const context = Context.of(service, t ?? hapi_token);
        checkRights(download, context, false);
        // The path's parameters are spread last, so they win: with `id` 5 in the path, a query of
        // `id=7` changes nothing. The rights are checked before the transaction begins.
        const file = await service.store.transaction(() =>
          download.file({ ...request, ...c.req.param() }, context),
        );
        return fileResponse(file, false);
      } catch (error) {
        if (error instanceof Refusal) return c.text(error.message, 404);
        throw error;
      }
    });
  }
}

/** Reads the body as JSON, whatever its header says. */
async function readBody(c: Call): Promise<Fields | null> {
  // Stays outside the `try`, so a failure to read the body isn't reported as bad JSON.
  const text = await c.req.text();
  try {
    // Replacing in the raw text, before parsing, reaches addresses at any depth of the body.
    return fieldsOf(JSON.parse(text.replaceAll(addressOf(c), ORIGIN_PLACEHOLDER)));
  } catch {
    return null;
  }
}

async function readForm(c: Call): Promise<{ body: Fields; uploads: readonly Upload[] }> {
  const entries = [...(await c.req.formData()).entries()];
  const uploads: Upload[] = [];
  const body: Record<string, string> = {};
  for (const [name, value] of entries) {
    // If a text field is repeated, its last value wins, whereas every file is kept, under its file
    // name and not its field name.
    if (typeof value === 'string') body[name] = value;
    else uploads.push({ title: value.name, content: new Uint8Array(await value.arrayBuffer()) });
  }
  return { body, uploads };
}

function reply(c: Call, envelope: object): Response {
  // The origin must be filled in before the length is counted, since it changes the number of
  // bytes.
  const text = JSON.stringify(envelope).replaceAll(ORIGIN_PLACEHOLDER, addressOf(c));
  return c.body(text, 200, {
    'Content-Type': 'application/json; charset=utf-8',
    'Cache-Control': 'no-store',
    // With this header, short replies aren't compressed, which would cost more time than it saves.
    'Content-Length': String(Buffer.byteLength(text)),
  });
}

/**
 * Goes out with status 200 in the usual envelope, with the message both at the top and in the
 * payload named after the code.
 */
function tooLarge(c: Call): Response {
  const code = c.req.param('code') ?? '';
  return reply(c, { message: code, error: TOO_LARGE, result: { [code]: { error: TOO_LARGE } } });
}

const sourceOf = (c: Call) => getConnInfo(c).remote.address ?? '';
const addressOf = (c: Call) => new URL(c.req.url).origin;
