import { digest, newSecret } from '../core/passwords.ts';
import { sameAccount } from '../core/accounts.ts';
import type { Account } from '../core/accounts.ts';
import type { Service } from '../core/context.ts';
import { Refusal, refuse } from '../core/refusal.ts';
import { flag, idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { brandOf, placesOf } from './brands.ts';
import { signedOn } from './sign-on.ts';
import { faceOf, userOf } from './user.ts';

const WRONG = 'Sorry, your email & password were incorrect or your account is not active. Please try again.';

/** The reply to a login: a session, or the accounts to choose from. */
export function login(service: Service, request: Fields): object {
  try {
    return { message: 'success', result: service.store.transaction(() => signIn(service, request)) };
  } catch (error) {
    if (error instanceof Refusal) return { error: true, message: error.message };
    throw error;
  }
}

function signIn(service: Service, request: Fields): object {
  if (flag(request['reload'])) return switchAccount(service, request);
  const { accounts } = service;
  if ('sso_auth_token' in request) {
    const account = signedOn(service, request['sso_auth_token']);
    if (!account) throw refuse(WRONG);
    return sessionOf(service, account, [account]);
  }
  const opens = accounts.open(text(request['email']), String(request['password'] ?? ''));
  const choice = chosen(inPlace(service, opens, request), request);
  if (choice.length === 0) throw refuse(WRONG);
  const [account] = choice;
  if (!account || choice.length > 1) return choicesOf(service, choice, text(request['email']));

  accounts.welcomeBack(account);
  const device = text(request['device_token']);
  if (flag(request['remember_me']) && device) remember(service, account, opens, device);
  return sessionOf(service, account, opens);
}

/** The accounts in the place that the login names: one from the chooser, a business, or what a brand stands for. */
function inPlace(service: Service, opens: readonly Account[], request: Fields): readonly Account[] {
  const id = idOf(request['diff_account_id']);
  if (!id) return opens;
  const brand = brandOf(service, request['brand_name']);
  const listed = opens.find(({ person }) => person === id);
  const places = listed ? [listed.business] : brand?.business === id ? placesOf(service, brand) : [id];
  return opens.filter(({ business }) => places.includes(business));
}

export function sessionOf(service: Service, account: Account, opens: readonly Account[]): object {
  return {
    token: service.accounts.start(account, opens),
    user: userOf(service, account),
    module: account.role === 'client' ? 'client' : 'business',
  };
}

/** Another account of the same person, or another member of the client's family, for a live session. */
function switchAccount(service: Service, request: Fields): object {
  const { accounts } = service;
  const session = accounts.session(request['token']);
  if (!session) throw refuse(WRONG);
  const client = idOf(request['signin_with_client_id']);
  const account = client
    ? accounts.reach(session).find(({ role, person }) => role === 'client' && person === client)
    : chosen(session.opens, request).find((other) => accounts.isAlive(other));
  if (!account) throw refuse(WRONG);
  accounts.end(request['token']);
  if (!client) rememberLast(service, session, account, text(request['device_token']));
  return sessionOf(service, account, session.opens);
}

/** The accounts left after what was picked in a chooser. */
function chosen(accounts: readonly Account[], request: Fields): readonly Account[] {
  const client = idOf(request['family_client_id']);
  if (client) return accounts.filter(({ role, person }) => role === 'client' && person === client);
  const trainer = idOf(request['additional_trainer_id']);
  if (trainer) return accounts.filter(({ role, person }) => role === 'staff' && person === trainer);
  const account = idOf(request['extra_pt_id']);
  if (account) {
    return accounts.filter(
      ({ role, business, person }) => role !== 'client' && (person === account || business === account),
    );
  }
  const kind = request['login_as'];
  if (kind === 'pts') return accounts.filter(({ role }) => role === 'owner').slice(0, 1);
  if (kind === 'trainer') return accounts.filter(({ role }) => role === 'staff').slice(0, 1);
  return accounts;
}

const LOGIN_AS = { client: 'client', owner: 'pts', staff: 'trainer' };

function choicesOf(service: Service, choice: readonly Account[], email: string): object {
  const { accounts } = service;
  const businessName = (account: Account) => accounts.businesses.get(account.business).business_name;
  const roles = new Set(choice.map(({ role }) => role));
  if (roles.size > 1) {
    return {
      multiple_users: choice.map((account) => {
        const isFirst = account === choice.find(({ role }) => role === account.role);
        return {
          user_id: account.person,
          user_name: `${faceOf(service, account).name} (${businessName(account)})`,
          // "pts" and "trainer" name no account, so only one of each can go by them.
          login_as: account.role === 'client' || isFirst ? LOGIN_AS[account.role] : 'pt',
        };
      }),
    };
  }
  if (roles.has('owner')) {
    return {
      extra_pts: choice.map(({ business }) => {
        const { business_name, photo } = accounts.businesses.get(business);
        return { id: business, name: business_name, photo_url: photo };
      }),
    };
  }
  if (roles.has('staff')) {
    return {
      additional_trainers: choice.map((account) => ({
        id: account.person,
        name_pt: faceOf(service, account).name,
        business_name_pt: businessName(account),
      })),
    };
  }
  const places = [...new Map(choice.map((account) => [account.business, account])).values()];
  if (places.length > 1) {
    return {
      // The id of a business could be the brand's as well, which stands for several.
      available_accounts: places.map((account) => ({
        account_id: account.person,
        account_name: businessName(account),
      })),
    };
  }
  return {
    family_email: email,
    family_clients: choice.map(({ business, person }) => {
      const { first, last, photo_filename_webpath, color } = accounts.clients(business).get(person);
      return { client_id: person, first, last, photo_url: photo_filename_webpath, avatar_color: color };
    }),
  };
}

/** Who comes back by one tap goes on where they were last. */
function rememberLast(service: Service, before: Account, account: Account, deviceToken: string): void {
  const { remembered } = service.accounts;
  const device = digest(deviceToken);
  const known = remembered.where((entry) => entry.device === device);
  const entry = known.find((one) => sameAccount(one.account, before));
  if (entry && !known.some((one) => sameAccount(one.account, account)))
    remembered.change(entry.id, { account });
}

function remember(service: Service, account: Account, opens: readonly Account[], deviceToken: string): void {
  const { remembered } = service.accounts;
  const device = digest(deviceToken);
  for (const entry of remembered.where(
    (known) => known.device === device && sameAccount(known.account, account),
  )) {
    remembered.remove(entry.id);
  }
  remembered.add({ session_id: newSecret(), device, account, opens });
}
