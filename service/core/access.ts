import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { ForBusiness, Rights } from './area.ts';
import type { Context } from './context.ts';
import { NOT_ALLOWED } from './context.ts';
import type { Client } from './people.ts';
import { refuse } from './refusal.ts';
import type { Stored } from './store.ts';
import { idOf } from './values.ts';
import type { Fields } from './values.ts';

/** Refuses the request if the user isn't allowed to make it. */
export function checkRights(rights: Rights, context: Context, isWrite: boolean): void {
  if (rights.who !== 'anybody' && !isAllowed(rights, context, isWrite)) throw refuse(NOT_ALLOWED);
}

function isAllowed(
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

/** The clients whose data the signed-in user can see. Every area relies on this. */
export function clientsFor(context: Context): Stored<Client>[] {
  const filter = visibilityFilter(context);
  return filter ? context.clients.where(filter) : context.clients.all();
}

/** Refuses the request if the user can't see this client. Without an id, returns the signed-in client. */
export function clientFor(context: Context, id: unknown): Stored<Client> {
  const client = context.clients.find(id ?? context.clientId);
  if (!client) throw refuse('This client no longer exists.', { gone: idOf(id) });
  if (!isVisible(context, client))
    throw refuse(context.isClient ? NOT_ALLOWED : "This client isn't assigned to you.");
  return client;
}

/** The client given in `client_id` or `cid`, or else the signed-in client. */
export const requestedClient = (context: Context, request: Fields) =>
  clientFor(context, idOf(request['client_id'] ?? request['cid']));

/** For long lists: tests by id whether the signed-in user can see a client. */
export function clientVisibilityTest(context: Context): (clientId: string) => boolean {
  if (!visibilityFilter(context)) return () => true;
  const seen = new Set(clientsFor(context).map(({ id }) => id));
  return (id) => seen.has(id);
}

export function isVisible(context: Context, client: Stored<Client>): boolean {
  return visibilityFilter(context)?.(client) ?? true;
}

/** Null if the user can see every client of the business. */
function visibilityFilter(context: Context): ((client: Stored<Client>) => boolean) | null {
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
