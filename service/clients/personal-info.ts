import { PersonalInfoConstants } from '../../src/app/core/constants/settings.constants.ts';
import { mailChangedAddress } from '../accounts/outbox.ts';
import type { Area } from '../core/area.ts';
import { refuse } from '../core/refusal.ts';
import { longText, textsOf } from '../core/values.ts';
import { checkAddress } from './shared-address.ts';

const FIELDS = ['email', 'first', 'last', 'address', 'phone1', 'phone2', 'emergency_contact'] as const;
const HEALTH = ['goals', 'injuries', 'medical_conditions', 'plan', 'nutrition'] as const;

/** What clients keep up to date about themselves, in the very record that the business sees. */
export const personalInfo: Area = {
  codes: {
    [PersonalInfoConstants.GET_ENDPOINT]: {
      who: 'client',
      get: (_request, context) => {
        const client = context.clients.get(context.clientId);
        return Object.fromEntries([...FIELDS, ...HEALTH].map((name) => [name, client[name]]));
      },
    },
    [PersonalInfoConstants.SAVE_ENDPOINT]: {
      who: 'client',
      set: (request, context) => {
        const changes = { ...textsOf(request, FIELDS), ...textsOf(request, HEALTH, longText) };
        if (changes.first === '') throw refuse('Please enter all required fields');
        const client = context.clients.get(context.clientId);
        const { id, email } = client;
        checkAddress(context, changes.email, client);
        context.clients.change(id, changes);
        mailChangedAddress(context, id, email, changes.email ?? email);
      },
    },
  },
};
