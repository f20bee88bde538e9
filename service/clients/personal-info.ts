import { MessageConstants } from '../../src/app/core/constants/message.constants.ts';
import { isEmail } from '../../src/app/core/records/texts.ts';
import { mailChangedAddress } from '../accounts/outbox.ts';
import type { Area } from '../core/area.ts';
import { refuse } from '../core/refusal.ts';
import { longText, pick, readSentFields, text } from '../core/values.ts';
import { checkAddress } from './shared-address.ts';

const CONTACT = ['address', 'phone1', 'phone2', 'emergency_contact'] as const;
export const HEALTH = ['goals', 'injuries', 'medical_conditions', 'plan', 'nutrition'] as const;

/** What clients keep up to date about themselves, in the very record that the business sees. Their names are the business's. */
export const personalInfo: Area = {
  codes: {
    personal_info_get: {
      who: 'client',
      get: (_request, context) =>
        pick(context.clients.get(context.clientId), 'first', 'last', 'email', ...CONTACT, ...HEALTH),
    },
    personal_info_set: {
      who: 'client',
      set: (request, context) => {
        const client = context.clients.get(context.clientId);
        const { id, email, parent_family_account_id: parent } = client;
        const changes = {
          ...readSentFields(request, CONTACT, text),
          ...readSentFields(request, HEALTH, longText),
          // The main account of a family signs in for all of it.
          ...(!parent && readSentFields(request, ['email'], text)),
        };
        // Without it nobody signs in any more.
        if ('email' in changes && changes.email !== email && !isEmail(changes.email ?? ''))
          throw refuse(MessageConstants.INVALID_EMAIL_MESSAGE);
        checkAddress(context, changes.email, client);
        context.clients.change(id, changes);
        mailChangedAddress(context, id, email, changes.email ?? email);
      },
    },
  },
};
