import { mkdirSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { serve } from '@hono/node-server';
import type { ServerType } from '@hono/node-server';
import type { Hono } from 'hono';
import { isSameMinute } from 'date-fns';
import { areas } from './areas.ts';
import { Accounts } from './core/accounts.ts';
import type { Service } from './core/context.ts';
import { Files } from './core/files.ts';
import { passTime } from './core/pass-time.ts';
import { serveApp } from './core/static-files.ts';
import { Store } from './core/store.ts';
import { seedDemo } from './demo/seed.ts';
import { HOST, routesOf } from './routes.ts';

export interface ServiceOptions {
  /** 0 for any free port. */
  readonly port: number;
  /** The file for the records. Without one, they are only kept in memory. */
  readonly dataFile?: string;
  /** The folder of the built app, which the service serves too. */
  readonly staticFolder?: string;
  readonly now?: () => Date;
  /** Slows down password guessing. Tests move their clock forward instead of waiting. */
  readonly wait?: (ms: number) => Promise<unknown>;
  /** Adds more data to the new demo business, such as thousands of payments for a test. */
  readonly fill?: (service: Service) => void;
}

export interface RunningService {
  readonly url: string;
  readonly port: number;
  close(): Promise<void>;
}

/** The data file can't be used. The message says which file it is, and why. */
export class DataFileError extends Error {}

const MINUTE = 60_000;

/** Starts the service on a local address, which only this machine can reach. */
export async function startService(options: ServiceOptions): Promise<RunningService> {
  const now = options.now ?? (() => new Date());
  const service = options.dataFile ? serviceOn(openFile(options.dataFile), now) : demoInMemory(now);
  const { store } = service;
  // The emails in the demo data contain this address.
  if (options.port) service.host = `localhost:${options.port}`;
  try {
    store.transaction(() => {
      if (options.dataFile) {
        if (service.accounts.businesses.size) return;
        seedDemo(service);
      }
      options.fill?.(service);
    });
    const runDueWork = passTime(service, areas);
    const routes = routesOf(service, runDueWork, options.wait);
    if (options.staticFolder) serveApp(routes, resolve(options.staticFolder));
    const { server, port } = await listen(routes, options.port);
    service.host = `localhost:${port}`;
    const clock = setInterval(runDueWork, MINUTE).unref();
    return {
      url: `http://${HOST}:${port}`,
      port,
      close: async () => {
        clearInterval(clock);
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

/** Checks the data file before anyone signs in, so that no work is lost. */
function openFile(file: string): Store {
  try {
    mkdirSync(dirname(resolve(file)), { recursive: true });
    const store = new Store(file);
    store.check();
    return store;
  } catch (error) {
    const why = error instanceof Error ? error.message : String(error);
    throw new DataFileError(`The data in ${file} can't be used: ${why}.`, { cause: error });
  }
}

const serviceOn = (store: Store, now: () => Date): Service => ({
  store,
  accounts: new Accounts(store, now),
  files: new Files(store),
  now,
  host: 'localhost',
});

let demo: { readonly madeAt: Date; readonly content: Uint8Array } | undefined;

/**
 * Tests start hundreds of services, and creating the demo data takes a while. Those started within a minute get a copy
 * of the first one's data.
 */
function demoInMemory(now: () => Date): Service {
  if (!demo || demo.madeAt > now() || !isSameMinute(demo.madeAt, now())) {
    const first = serviceOn(new Store(':memory:'), now);
    first.store.transaction(() => seedDemo(first));
    demo = { madeAt: now(), content: first.store.database.serialize() };
    first.store.close();
  }
  return serviceOn(new Store(':memory:', demo.content), now);
}

function listen({ fetch }: Hono, port: number): Promise<{ server: ServerType; port: number }> {
  return new Promise((done, failed) => {
    // Leave it to browsers to end idle connections. If the service ended one, a request already on its way would fail.
    const serverOptions = { keepAliveTimeout: 0 };
    const server = serve({ fetch, port, hostname: HOST, serverOptions }, (info) =>
      done({ server, port: info.port }),
    );
    server.on('error', failed);
  });
}
