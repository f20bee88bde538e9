import type { Area } from '../core/area.ts';
import type { Service } from '../core/context.ts';
import { digest } from '../core/passwords.ts';
import { text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { sessionOf } from './login.ts';
import { faceOf } from './user.ts';

/** The accounts that this device may sign in to without a password. */
function onDevice(service: Service, request: Fields) {
  const token = text(request['device_token']);
  const device = digest(token);
  const { accounts } = service;
  return token
    ? accounts.remembered.where((entry) => entry.device === device && accounts.isAlive(entry.account))
    : [];
}

const meant = (service: Service, request: Fields) =>
  onDevice(service, request).find(({ session_id }) => session_id === request['session_id']);

export const rememberedAccounts: Area = {
  codes: {
    remembered_users: {
      who: 'anybody',
      get: (request, { service, accounts }) =>
        Object.fromEntries(
          onDevice(service, request).map(({ id, session_id, account }) => [
            id,
            {
              session_id,
              ...faceOf(service, account),
              business_name: accounts.businesses.get(account.business).business_name,
              ...(account.role === 'client' && { client_id: account.person }),
            },
          ]),
        ),
    },
    rememberme_restore: {
      who: 'anybody',
      set: (request, { service }) => {
        const entry = meant(service, request);
        return entry ? sessionOf(service, entry.account, entry.opens) : {};
      },
    },
    rememberme_clear: {
      who: 'anybody',
      set: (request, { service }) => {
        const entry = meant(service, request);
        if (entry) service.accounts.remembered.remove(entry.id);
      },
    },
  },
};
