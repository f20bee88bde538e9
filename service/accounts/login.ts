/*
 * Turns a password, a sign-on token or an existing session into a new session, or into a list of
 * accounts if several match. `signIn` takes the accounts that the password opens, narrows them
 * down by business and then by the choice in the request, and starts a session once one is left.
 * Otherwise `choicesOf` lists ids, which `atBusiness` and `matchingChoice` understand in a later
 * request. The device's remembered entries are updated along the way.
 */
import { digest, newSecret } from '../core/passwords.ts';
import { sameAccount } from '../core/accounts.ts';
import type { Account } from '../core/accounts.ts';
import type { Service } from '../core/context.ts';
import { Refusal, refuse } from '../core/refusal.ts';
import { flag, idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { brandOf, businessIds } from './brands.ts';
import { signOnAccount } from './sign-on.ts';
import { nameAndPhoto, userOf } from './user.ts';

const LOGIN_FAILED =
  'Sorry, your email & password were incorrect or your account is not active. Please try again.';

/** Returns a session, or the accounts to choose from. */
export function login(service: Service, request: Fields): object {
  try {
    // The refusal is caught outside the transaction, so it leaves `transaction` as an exception
    // before it becomes a reply.
    return { message: 'success', result: service.store.transaction(() => signIn(service, request)) };
  } catch (error) {
    if (error instanceof Refusal) return { error: true, message: error.message };
    throw error;
  }
}

function signIn(service: Service, request: Fields): object {
  // A switch is checked by its session token, so it branches off before the password is read.
  if (flag(request['reload'])) return switchAccount(service, request);
  const { accounts } = service;
  if ('sso_auth_token' in request) {
    const account = signOnAccount(service, request['sso_auth_token']);
    if (!account) throw refuse(LOGIN_FAILED);
    return sessionOf(service, account, [account]);
  }
  const opens = accounts.open(text(request['email']), String(request['password'] ?? ''));
  const choice = matchingChoice(atBusiness(service, opens, request), request);
  if (choice.length === 0) throw refuse(LOGIN_FAILED);
  const [account] = choice;
  // Nothing is reactivated, remembered or started until the choice is down to one account.
  if (!account || choice.length > 1) return choicesOf(service, choice, text(request['email']));

  accounts.reactivateAccount(account);
  const device = text(request['device_token']);
  if (flag(request['remember_me']) && device) remember(service, account, opens, device);
  // The session gets all accounts that the password opens, not just the matching ones, so that it
  // can switch to them later.
  return sessionOf(service, account, opens);
}

/**
 * The accounts at the business that the request names: by one of its accounts, by its brand (with all locations), or by
 * its own id.
 */
function atBusiness(service: Service, opens: readonly Account[], request: Fields): readonly Account[] {
  const id = idOf(request['diff_account_id']);
  if (!id) return opens;
  const brand = brandOf(service, request['brand_name']);
  const selected = opens.find(({ person }) => person === id);
  // If the brand's business is 7 with locations 8 and 9, id 7 keeps the accounts at all three, but
  // id 8 only those at 8. A person's id takes precedence.
  const businesses = selected
    ? [selected.business]
    : brand?.business === id
      ? businessIds(service, brand)
      : [id];
  return opens.filter(({ business }) => businesses.includes(business));
}

export function sessionOf(service: Service, account: Account, opens: readonly Account[]): object {
  return {
    token: service.accounts.start(account, opens),
    user: userOf(service, account),
    module: account.role === 'client' ? 'client' : 'business',
  };
}

/** Switches a session to another account of the same user, or to another member of the client's family. */
function switchAccount(service: Service, request: Fields): object {
  const { accounts } = service;
  const session = accounts.storedSession(request['token']);
  if (!session) throw refuse(LOGIN_FAILED);
  const client = idOf(request['signin_with_client_id']);
  // A client can be a relative whom the password didn't open, so the search covers what the
  // session can reach. Other choices are limited to `opens`.
  const account = client
    ? accounts.reach(session).find(({ role, person }) => role === 'client' && person === client)
    : matchingChoice(session.opens, request).find((other) => accounts.canUse(other));
  if (!account) throw refuse(LOGIN_FAILED);
  // The old session ends only once the new account is found, so a refused switch leaves it in
  // place.
  accounts.end(request['token']);
  // Switching to a client by id doesn't change what the device remembers.
  if (!client) rememberLast(service, session, account, text(request['device_token']));
  return sessionOf(service, account, session.opens);
}

/** The accounts that match the choice in a chooser. */
function matchingChoice(accounts: readonly Account[], request: Fields): readonly Account[] {
  // The first of these fields that is set decides, and the others are ignored.
  const client = idOf(request['family_client_id']);
  if (client) return accounts.filter(({ role, person }) => role === 'client' && person === client);
  const trainer = idOf(request['additional_trainer_id']);
  if (trainer) return accounts.filter(({ role, person }) => role === 'staff' && person === trainer);
  // `choicesOf` lists owners by business in `extra_pts` but by person in `multiple_users`, so both
  // kinds of id match.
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

/**
 * `matchingChoice` compares with 'pts' and 'trainer', so change them together.
 */
const LOGIN_AS = { client: 'client', owner: 'pts', staff: 'trainer' };

function choicesOf(service: Service, choice: readonly Account[], email: string): object {
  const { accounts } = service;
  const businessName = (account: Account) => accounts.businesses.get(account.business).business_name;
  const roles = new Set(choice.map(({ role }) => role));
  // Mixed roles have to be handled first: after this, all accounts have the same role.
  if (roles.size > 1) {
    return {
      multiple_users: choice.map((account) => {
        // Two owners and a staff member become 'pts', 'pt' and 'trainer'.
        const isFirst = account === choice.find(({ role }) => role === account.role);
        return {
          user_id: account.person,
          user_name: `${nameAndPhoto(service, account).name} (${businessName(account)})`,
          // "pts" and "trainer" contain no id, so only the first account of each can use them.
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
        name_pt: nameAndPhoto(service, account).name,
        business_name_pt: businessName(account),
      })),
    };
  }
  // The map keeps the last account of each business. `atBusiness` later leads from that person's
  // id back to the business.
  const businesses = [...new Map(choice.map((account) => [account.business, account])).values()];
  if (businesses.length > 1) {
    return {
      // Use the client's id: the business's id could also be the brand's, which means all its locations.
      available_accounts: businesses.map((account) => ({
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

/** One-tap sign-in reopens the account used last. */
function rememberLast(service: Service, previous: Account, account: Account, deviceToken: string): void {
  const { remembered } = service.accounts;
  // Entries store the digest of the device token, so it has to be digested before comparing.
  const device = digest(deviceToken);
  const onDevice = remembered.where((entry) => entry.device === device);
  const entry = onDevice.find((entry) => sameAccount(entry.account, previous));
  // The second check keeps the device from having two entries for one account.
  if (entry && !onDevice.some((entry) => sameAccount(entry.account, account)))
    remembered.change(entry.id, { account });
}

function remember(service: Service, account: Account, opens: readonly Account[], deviceToken: string): void {
  const { remembered } = service.accounts;
  const device = digest(deviceToken);
  // Old entries for this account are replaced, so signing in again doesn't add duplicates.
  for (const entry of remembered.where(
    (entry) => entry.device === device && sameAccount(entry.account, account),
  )) {
    remembered.remove(entry.id);
  }
  remembered.add({ session_id: newSecret(), device, account, opens });
}
