import { demoPassword } from '../demo/logins.ts';
import { startService } from '../server.ts';
import type { ServiceOptions } from '../server.ts';

/** The fields of a reply that tests check. The payload's shape depends on the request. */
export interface Reply {
  readonly message: string;
  readonly error?: string | true;
  readonly error_code?: number;
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  readonly result: any;
}

/** A person who uses the service, signed in or not. */
export class Visitor {
  readonly url: string;
  readonly token: string | null;

  constructor(url: string, token: string | null = null) {
    this.url = url;
    this.token = token;
  }

  post(path: string, body: object): Promise<Response> {
    const headers = { 'Content-Type': 'application/x-www-form-urlencoded' };
    return fetch(`${this.url}/hapi${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
  }

  async login(fields: object): Promise<Reply> {
    return (await (await this.post('/login/', { device_token: 'A1', ...fields })).json()) as Reply;
  }

  /** Signs in with one of the demo addresses. */
  async signIn(email: string, fields: object = {}): Promise<Visitor> {
    const { result, message } = await this.login({ email, password: demoPassword, ...fields });
    if (!result?.token) throw new Error(`${email}: ${message}`);
    return new Visitor(this.url, result.token);
  }

  async ask(verb: 'get' | 'set' | 'delete', code: string, fields: object): Promise<Reply> {
    const response = await this.post(`/data/${verb}/${code}/`, { token: this.token, ...fields });
    if (response.status !== 200) throw new Error(`${code}: HTTP ${response.status}`);
    return (await response.json()) as Reply;
  }

  /** Returns the payload. */
  async get(code: string, fields: object = {}) {
    return payload(await this.ask('get', code, fields));
  }

  /** Returns the payload. */
  async set(code: string, record: object) {
    return payload(await this.ask('set', code, { [code]: record }));
  }

  remove(code: string, id: unknown): Promise<Reply> {
    return this.ask('delete', code, { delete_id: id });
  }

  /** Removes a client and accepts what will be lost, but only this amount owed. */
  async removeClient(delete_id: unknown, owing_seen?: number): Promise<Reply> {
    const reply = await this.ask('delete', 'client', { delete_id, owing_seen });
    const { losses: losses_seen } = reply.result.client ?? {};
    return losses_seen ? this.ask('delete', 'client', { delete_id, owing_seen, losses_seen }) : reply;
  }
}

const payload = ({ message, result }: Reply) => result?.[message];

export async function openService(options: Partial<ServiceOptions> = {}) {
  const service = await startService({ port: 0, ...options });
  return { ...service, visitor: new Visitor(service.url) };
}

/** Adds a trainer with only these rights to the demo business, and signs them in. */
export async function trainerWith(visitor: Visitor, permissions: readonly string[]): Promise<Visitor> {
  const owner = await visitor.signIn('owner@example.com');
  const email = `${permissions.join('.') || 'nothing'}@example.com`.toLowerCase();
  const { error } = await owner.set('trainer', {
    first_name: 'Nina',
    last_name: 'Holt',
    email,
    login_enabled: 1,
    trainer_password_option: 'set_password',
    password: demoPassword,
    permissions: Object.fromEntries(permissions.map((permission) => [permission, 1])),
  });
  if (error) throw new Error(error);
  return visitor.signIn(email);
}
