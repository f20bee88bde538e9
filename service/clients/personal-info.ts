import { MessageConstants } from '../../src/app/core/constants/message.constants.ts';
import { isEmail } from '../../src/app/core/records/texts.ts';
import { mailChangedAddress } from '../accounts/outbox.ts';
import { changeEmailElsewhere, checkAddress } from '../accounts/sign-in-email.ts';
import type { Area } from '../core/area.ts';
import { refuse } from '../core/refusal.ts';
import { longText, pick, readSentFields, text } from '../core/values.ts';

const CONTACT = ['address', 'phone1', 'phone2', 'emergency_contact'] as const;
export const HEALTH = ['goals', 'injuries', 'medical_conditions', 'plan', 'nutrition'] as const;

/** The details that clients can update themselves. Names can only be changed by the business. */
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
          // A family signs in with the email address of its master account.
          ...(!parent && readSentFields(request, ['email'], text)),
        };
        // Clients need a valid email address to sign in.
        if ('email' in changes && changes.email !== email && !isEmail(changes.email ?? ''))
          throw refuse(MessageConstants.INVALID_EMAIL_MESSAGE);
        checkAddress(context, changes.email, client);
        context.clients.change(id, changes);
        const { email: current = email } = changes;
        mailChangedAddress(context, id, email, current);
        // Business accounts are only changed by entering their password.
        const changeable = context.session.opens.filter(({ role }) => role === 'client');
        const changedElsewhere = changeEmailElsewhere(context, email, current, changeable);
        return { success: true, ...changedElsewhere };
      },
    },
  },
};
