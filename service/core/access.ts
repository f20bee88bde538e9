import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Context } from './context.ts';
import { NOT_ALLOWED } from './context.ts';
import type { Client } from './people.ts';
import { refuse } from './refusal.ts';
import type { Stored } from './store.ts';

/** The clients whose data this session may see: every area goes by this. */
export function clientsFor(context: Context): Stored<Client>[] {
  const mine = ownOnly(context);
  return mine ? context.clients.where(mine) : context.clients.all();
}

/** Refuses the request when the client is none of the asker's business. Without an id: the signed-in client. */
export function clientFor(context: Context, id: unknown): Stored<Client> {
  const client = context.clients.find(id ?? context.clientId);
  if (!client) throw refuse('This client no longer exists.');
  if (!isVisible(context, client)) throw refuse(NOT_ALLOWED);
  return client;
}

export function isVisible(context: Context, client: Stored<Client>): boolean {
  return ownOnly(context)?.(client) ?? true;
}

/** Nothing for who may see every client of the business. */
function ownOnly(context: Context): ((client: Stored<Client>) => boolean) | null {
  if (context.isClient) {
    const family = new Set(context.accounts.reach(context.session).map(({ person }) => person));
    return ({ id }) => family.has(id);
  }
  const staff = context.staffId;
  const isLimited =
    staff !== null &&
    (context.allowed(TrainerConstants.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION) ||
      context.allowed(TrainerConstants.CLIENTS_ACCESS_ASSIGNED_CLIENTS_DATA_PERMISSION));
  return isLimited ? ({ trainer_id }) => trainer_id === staff : null;
}
