/*
 * Lets a device list, reopen and forget the accounts remembered on it. The device proves itself
 * with a token, whose digest is compared with the stored entries, and all three requests go
 * through that one lookup.
 */
import type { Area } from '../core/area.ts';
import type { Service } from '../core/context.ts';
import { digest } from '../core/passwords.ts';
import { text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { sessionOf } from './login.ts';
import { nameAndPhoto } from './user.ts';

/** Accounts that this device can open without a password. */
function rememberedOn(service: Service, request: Fields) {
  const token = text(request['device_token']);
  const device = digest(token);
  const { accounts } = service;
  // A request without a token gets an empty list. Accounts that can't be used at the moment are
  // left out, so they can't be reopened either.
  return token
    ? accounts.remembered.where((entry) => entry.device === device && accounts.canUse(entry.account))
    : [];
}

/**
 * Searches only this device's entries, so a session ID without the matching device token finds
 * nothing.
 */
const requestedEntry = (service: Service, request: Fields) =>
  rememberedOn(service, request).find(({ session_id }) => session_id === request['session_id']);

export const rememberedAccounts: Area = {
  codes: {
    remembered_users: {
      who: 'anybody',
      get: (request, { service, accounts }) =>
        Object.fromEntries(
          rememberedOn(service, request).map(({ id, session_id, account }) => [
            id,
            {
              session_id,
              ...nameAndPhoto(service, account),
              business_name: accounts.businesses.get(account.business).business_name,
              ...(account.role === 'client' && { client_id: account.person }),
            },
          ]),
        ),
    },
    rememberme_restore: {
      who: 'anybody',
      set: (request, { service }) => {
        const entry = requestedEntry(service, request);
        // An unknown entry gives an empty object instead of an error.
        return entry ? sessionOf(service, entry.account, entry.opens) : {};
      },
    },
    rememberme_clear: {
      who: 'anybody',
      set: (request, { service }) => {
        const entry = requestedEntry(service, request);
        // Forgetting an entry twice does no harm, as the second request finds nothing.
        if (entry) service.accounts.remembered.remove(entry.id);
      },
    },
  },
};
