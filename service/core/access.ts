import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { ForBusiness, Rights } from './area.ts';
import type { Context } from './context.ts';
import { NOT_ALLOWED } from './context.ts';
import type { Client } from './people.ts';
import { refuse } from './refusal.ts';
import type { Stored } from './store.ts';
import { idOf } from './values.ts';
import type { Fields } from './values.ts';

/** Refuses the request when the asker may not make it. */
export function checkRights(rights: Rights, context: Context, isWrite: boolean): void {
  if (rights.who !== 'anybody' && !mayAsk(rights, context, isWrite)) throw refuse(NOT_ALLOWED);
}

function mayAsk(
  rights: Exclude<Rights, { readonly who: 'anybody' }>,
  context: Context,
  isWrite: boolean,
): boolean {
  if (context.isClient && isHidden(rights.hiddenBy, context)) return false;
  if (rights.who === 'client') return context.isClient;
  if (context.isClient) return rights.who === 'both' && (!isWrite || rights.writers === 'both');
  return (
    isForEveryTrainer(rights, isWrite) || neededFor(rights, isWrite).some((right) => context.allowed(right))
  );
}

const isHidden = (name: string | undefined, context: Context): boolean =>
  name !== undefined && context.setting<Fields>('client_area', {})[name] === 1;

const neededFor = (rights: ForBusiness, isWrite: boolean): readonly string[] =>
  ['needs' in rights ? rights.needs : isWrite ? rights.writes : rights.reads].flat();

export const isForEveryTrainer = (rights: Rights, isWrite: boolean): boolean =>
  rights.who !== 'anybody' && rights.who !== 'client' && neededFor(rights, isWrite).length === 0;

/** The clients whose data this session may see: every area goes by this. */
export function clientsFor(context: Context): Stored<Client>[] {
  const mine = ownOnly(context);
  return mine ? context.clients.where(mine) : context.clients.all();
}

/** Refuses the request when the client is none of the asker's business. Without an id: the signed-in client. */
export function clientFor(context: Context, id: unknown): Stored<Client> {
  const client = context.clients.find(id ?? context.clientId);
  if (!client) throw refuse('This client no longer exists.', { gone: idOf(id) });
  if (!isVisible(context, client))
    throw refuse(context.isClient ? NOT_ALLOWED : "This client isn't assigned to you.");
  return client;
}

/** The client whom a request names in one of the two usual fields, or who is signed in. */
export const requestedClient = (context: Context, request: Fields) =>
  clientFor(context, idOf(request['client_id'] ?? request['cid']));

/** For long lists: tells of each client's id whether the asker may see that client. */
export function clientVisibilityTest(context: Context): (clientId: string) => boolean {
  if (!ownOnly(context)) return () => true;
  const seen = new Set(clientsFor(context).map(({ id }) => id));
  return (id) => seen.has(id);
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
    context.isRestrictedBy(TrainerConstants.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION) ||
    context.isRestrictedBy(TrainerConstants.CLIENTS_ACCESS_ASSIGNED_CLIENTS_DATA_PERMISSION);
  return isLimited ? ({ trainer_id }) => trainer_id === staff : null;
}
