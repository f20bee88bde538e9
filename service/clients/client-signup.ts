/*
 * Lets people without a login find a business, load its sign-up form and become its client. As
 * nobody is signed in, the handlers work in a context that stands for the business's owner, and
 * check for themselves whether new clients are taken. Signing up makes all its own checks before
 * the first write, then creates the client, sets the password and continues as that client to save
 * preferences and answers.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { searchTest } from '../../src/app/core/records/texts.ts';
import { checkPasswordLength } from '../accounts/register.ts';
import type { Area } from '../core/area.ts';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { isDay } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { idOf, longText, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { saveAnswers } from '../forms/client-form.ts';
import { savePreferences } from '../messaging/preferences.ts';
import { send } from '../messaging/send.ts';
import { clientArea, clientForm, takesNewClients } from '../settings/client-area-record.ts';
import { SIGN_UP_FIELDS, signUpFields } from '../settings/sign-up-fields.ts';
import { areaIn } from '../settings/web-address.ts';
import { addClient } from './new-client.ts';

const CLOSED = "This business doesn't take new clients online.";

export const clientSignup: Area = {
  codes: {
    signup_client_details: {
      who: 'anybody',
      get: (request, { service }) => {
        const area = areaIn(request['client_area_sub']);
        const name = text(request['trainer_business_name']);
        const isCalled = searchTest(name);
        // A web address in the request decides alone, and the name counts only without one. The
        // test for an empty name keeps a request with neither from listing businesses.
        return service.accounts.businesses
          .where(
            ({ id, webaddr, business_name }) =>
              takesNewClients(onBehalfOf(service, id)) &&
              (area ? webaddr.includes(area) : name !== '' && isCalled(business_name)),
          )
          .map(({ id, business_name, photo }) => ({ id, business_name, business_logo: photo }));
      },
    },
    signup_client_data: {
      who: 'anybody',
      get: (request, { service }) => {
        const context = onBehalfOf(service, request['pt_id']);
        // The form also opens for a business that is closed itself but has an open location. The
        // app gets the open locations, so that the person can choose one.
        const open = context.business.locations.filter((id) => takesNewClients(onBehalfOf(service, id)));
        if (!open.length && !takesNewClients(context)) throw refuse(CLOSED);
        const { questions, signature_label, communication_preferences } = clientForm(context);
        const { quests_enabled, terms_conditions_message, terms_conditions_options } = clientArea(context);
        // `signUpFields` says which fields this business asks for and whether they are mandatory.
        // `SIGN_UP_FIELDS` adds the description that is the same for all businesses.
        return {
          custom_sign_up_fields: Object.fromEntries(
            Object.entries(signUpFields(context)).map(([key, mandatory]) => [
              key,
              { ...SIGN_UP_FIELDS.get(key), mandatory },
            ]),
          ),
          quests_options: {
            quests_builder_data: questions,
            quests_enabled,
            exist_communication_preferences: communication_preferences,
            exist_signature: signature_label ? 1 : 0,
            signature_label,
          },
          related_accs: open.map((id) => ({
            pt_id: id,
            pt_name: service.accounts.businesses.get(id).business_name,
          })),
          terms_conditions_message,
          terms_conditions_options,
        };
      },
    },
    signup_client: {
      who: 'anybody',
      errorField: 'errors',
      set: (request, { service }) => signUp(request, service),
    },
  },
};

/**
 * The context has the owner's rights, so callers must decide what a stranger may see or do with
 * it. The id comes from the request and is looked up among the businesses first.
 */
function onBehalfOf(service: Service, id: unknown): Context {
  return Context.asOwner(service, service.accounts.businesses.get(idOf(id)).id);
}

function signUp(request: Fields, service: Service): void {
  const context = onBehalfOf(service, request['pt_id']);
  // Needed although the form checks too: this request can come without it, and the form also opens
  // when just another location takes clients.
  if (!takesNewClients(context)) throw refuse(CLOSED);
  const password = checkPasswordLength(request['password']);
  const email = text(request['email']);
  const names = { first: text(request['first']), last: text(request['last']) };
  const asked = signUpFields(context);
  // Optional fields may stay empty. The names and the email address are required below even if the
  // business's own settings don't list them.
  const isMissing = Object.entries(asked).some(([key, mandatory]) => mandatory && !text(request[key]));
  if (!names.first || !names.last || !email.includes('@') || isMissing)
    throw refuse('Please enter all required fields');
  const existing = context.clients
    .all()
    .filter((client) => client.email.toLowerCase() === email.toLowerCase());
  if (existing.length) {
    const { accounts } = context;
    // One client who may sign in is enough for the first advice. Otherwise a new password wouldn't
    // help, and the trainer has to act.
    const canSignIn = existing.some(({ id }) => accounts.maySignIn(context.account(id, 'client')));
    const advice = canSignIn
      ? 'Please sign in. If you have no password yet, use "Forgot password?".'
      : 'Please ask your trainer to let you sign in.';
    throw refuse(`There's already an account with this email address. ${advice}`);
  }

  // The names and the address come after the chosen fields, so the values checked above win if the
  // form offers the same keys.
  const client = addClient(context, {
    ...chosenFields(request, Object.keys(asked)),
    ...names,
    email,
    is_not_suspended_account: 1,
  });
  // The account is found by the new client's id, so this has to follow `addClient`.
  const account = context.account(client.id, 'client');
  context.accounts.setPassword(account, password);
  // From here on, preferences and answers are saved in the client's own name instead of the
  // owner's.
  const self = Context.as(service, account);
  savePreferences(self, client.id, request);
  const answers = longText(request['quests_builder_answer']);
  // Answers are dropped without an error if the business has turned its questions off.
  if (answers && clientArea(self).quests_enabled)
    saveAnswers(self, client.id, answers, request['digital_signature']);
  if (clientArea(self).client_self_signup_send_email) {
    const { business_name } = context.business;
    // Inside this block, `text` is the message and hides the imported function of that name.
    const text = markup`Thank you for signing up with ${business_name}. You can now sign in with your email address and password.`;
    send(context, client, { type: 'email', subject: `Welcome to ${business_name}`, text });
  }
}

/** Accepts only the fields that the sign-up form offers. */
function chosenFields(request: Fields, offered: readonly string[]): Partial<Client> {
  const { birthday, ...fields } = Object.fromEntries(offered.map((key) => [key, text(request[key])]));
  // The birthday is stored in three parts: 1990-12-10 becomes 1990, 12 and 10. Anything that isn't
  // a day gives an empty list, so none of the three is set and the sign-up still goes on.
  const [year, month, day] = isDay(birthday) ? birthday.split('-') : [];
  return {
    ...fields,
    ...(year && month && day && { birthday_year: year, birthday_month: month, birthday_day: day }),
  };
}
