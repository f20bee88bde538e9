import { mkdirSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { serve } from '@hono/node-server';
import type { ServerType } from '@hono/node-server';
import { getConnInfo } from '@hono/node-server/conninfo';
import { Hono } from 'hono';
import type { Context as Call } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { cors } from 'hono/cors';
import { isSameMinute } from 'date-fns';
import { guessGuard, LOGIN } from './accounts/guesses.ts';
import { login } from './accounts/login.ts';
import { areas } from './areas.ts';
import { checkRights } from './core/access.ts';
import { Accounts } from './core/accounts.ts';
import type { Upload } from './core/area.ts';
import { Context } from './core/context.ts';
import type { Service } from './core/context.ts';
import { fileResponse, Files, FILES_PATH, HERE } from './core/files.ts';
import { passTime } from './core/pass-time.ts';
import { answer, answerUpload, codesOf } from './core/protocol.ts';
import type { Verb } from './core/protocol.ts';
import { Refusal, SessionEnded } from './core/refusal.ts';
import { serveApp } from './core/static-files.ts';
import { Store } from './core/store.ts';
import { fieldsOf } from './core/values.ts';
import type { Fields } from './core/values.ts';
import { seedDemo } from './demo/seed.ts';

export interface ServiceOptions {
  /** 0 takes any free port. */
  readonly port: number;
  /** Where the records are kept. Without it they live in memory and are gone with the service. */
  readonly dataFile?: string;
  /** The built app, served beside the data. */
  readonly staticFolder?: string;
  readonly now?: () => Date;
  /** Holds up who guesses passwords. A test puts its clock forward instead. */
  readonly wait?: (ms: number) => Promise<unknown>;
  /** Puts more into the new demo business, such as thousands of payments for a test. */
  readonly fill?: (service: Service) => void;
}

export interface RunningService {
  readonly url: string;
  readonly port: number;
  close(): Promise<void>;
}

const HOST = '127.0.0.1';
const LARGEST_BODY = 40 * 1024 * 1024;

/** Starts the service on this machine's own address; nobody else can reach it. */
export async function startService(options: ServiceOptions): Promise<RunningService> {
  if (options.dataFile) mkdirSync(dirname(resolve(options.dataFile)), { recursive: true });
  const now = options.now ?? (() => new Date());
  const service = options.dataFile ? serviceOn(new Store(options.dataFile), now) : demoInMemory(now);
  const { store } = service;
  try {
    store.transaction(() => {
      if (options.dataFile) {
        if (service.accounts.businesses.size > 0) return;
        seedDemo(service);
      }
      options.fill?.(service);
    });
    const app = buildApp(service, options);
    const { server, port } = await listen(app, options.port);
    return {
      url: `http://${HOST}:${port}`,
      port,
      close: async () => {
        await new Promise<void>((done) => {
          server.close(() => done());
          if ('closeAllConnections' in server) server.closeAllConnections();
        });
        store.close();
      },
    };
  } catch (error) {
    store.close();
    throw error;
  }
}

const serviceOn = (store: Store, now: () => Date): Service => ({
  store,
  accounts: new Accounts(store, now),
  files: new Files(store),
  now,
});

let demo: { readonly madeAt: Date; readonly content: Uint8Array } | undefined;

/** Tests start hundreds of services, and filling one takes a while: within a minute all begin as copies of the first. */
function demoInMemory(now: () => Date): Service {
  if (!demo || demo.madeAt > now() || !isSameMinute(demo.madeAt, now())) {
    const first = serviceOn(new Store(':memory:'), now);
    first.store.transaction(() => seedDemo(first));
    demo = { madeAt: now(), content: first.store.database.serialize() };
    first.store.close();
  }
  return serviceOn(new Store(':memory:', demo.content), now);
}

function listen(app: Hono, port: number): Promise<{ server: ServerType; port: number }> {
  return new Promise((done, failed) => {
    const server = serve({ fetch: app.fetch, port, hostname: HOST }, (info) =>
      done({ server, port: info.port }),
    );
    server.on('error', failed);
  });
}

function buildApp(service: Service, { staticFolder, wait }: ServiceOptions): Hono {
  const codes = codesOf(areas);
  const guard = guessGuard(service, wait);
  const app = new Hono();
  app.use('/hapi/*', cors());
  app.use('/pts/*', cors());
  app.use('/ip', cors());
  app.use(bodyLimit({ maxSize: LARGEST_BODY }));
  const goOn = passTime(service, areas);
  app.use('/hapi/*', async (_call, next) => {
    goOn();
    await next();
  });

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
  app.post('/hapi/data/:verb{get|set|delete}/:code/', async (c) => {
    const { verb, code: name } = c.req.param();
    const code = codes.get(name);
    if (c.req.header('Content-Type')?.startsWith('multipart/form-data')) {
      const { upload } = code ?? {};
      if (!code || !upload || verb !== 'set') return c.notFound();
      const { uploads, fields } = await readForm(c);
      try {
        return reply(c, answerUpload(service, { ...code, upload }, name, uploads, fields));
      } catch (error) {
        if (error instanceof SessionEnded) return c.text('Login session has expired', 401);
        throw error;
      }
    }
    const body = await readBody(c);
    if (!body) return c.text('Not JSON', 400);
    const envelope = await guard(name, sourceOf(c), body, () =>
      answer(service, codes, verb as Verb, name, body),
    );
    return envelope ? reply(c, envelope) : c.notFound();
  });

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
        const file = await service.store.transaction(() =>
          download.file({ ...request, ...c.req.param() }, context),
        );
        return fileResponse(file, false);
      } catch (error) {
        if (error instanceof SessionEnded) return c.text('Login session has expired', 401);
        if (error instanceof Refusal) return c.text(error.message, 404);
        throw error;
      }
    });
  }
  for (const area of areas) area.routes?.(app, service);
  app.get('/ip', (c) => c.json({ ip: HOST }));
  for (const path of ['/hapi/*', '/pts/*']) app.all(path, (c) => c.notFound());
  if (staticFolder) serveApp(app, resolve(staticFolder));
  app.onError((error, c) => {
    if (error instanceof Refusal) return c.text(error.message, 400);
    console.error(error);
    return c.text('Something went wrong', 500);
  });
  return app;
}

/** The body is JSON whatever the header says. */
async function readBody(c: Call): Promise<Fields | null> {
  const text = await c.req.text();
  try {
    return fieldsOf(JSON.parse(text.replaceAll(addressOf(c), HERE)));
  } catch {
    return null;
  }
}

async function readForm(c: Call): Promise<{ uploads: readonly Upload[]; fields: Fields }> {
  const entries = [...(await c.req.formData()).entries()];
  const uploads: Upload[] = [];
  const fields: Record<string, string> = {};
  for (const [name, value] of entries) {
    if (typeof value === 'string') fields[name] = value;
    else uploads.push({ title: value.name, content: new Uint8Array(await value.arrayBuffer()) });
  }
  return { uploads, fields };
}

function reply(c: Call, envelope: object): Response {
  const text = JSON.stringify(envelope).replaceAll(HERE, addressOf(c));
  return c.body(text, 200, {
    'Content-Type': 'application/json; charset=utf-8',
    'Cache-Control': 'no-store',
  });
}

const sourceOf = (c: Call) => getConnInfo(c).remote.address ?? '';
const addressOf = (c: Call) => new URL(c.req.url).origin;
