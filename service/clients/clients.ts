/*
 * Serves the requests that read, save, invite and remove clients, for the business as well as for
 * clients themselves. A handler first narrows the request to a record the user may reach, then
 * writes through `context.clients`, and records go out through `clientWriter`. Saving is the
 * longest path: `saveClient` turns the request into changes, runs its own refusals, saves the
 * custom field definitions, then the record, and last deals with password and emails. Clients who
 * save take the much narrower `saveBirthday` instead.
 */
import { ClientConstants } from '../../src/app/core/constants/client.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { mailChangedAddress, mailInvitation, mailPasswordLink } from '../accounts/outbox.ts';
import { checkAddress } from '../accounts/sign-in-email.ts';
import { requestedClient, clientFor, clientsFor, clientVisibilityTest } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { changeClient, fullName } from '../core/people.ts';
import type { Client, ClientStatus } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag, idOf, longText, moneyOf, readSentFields, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { clientFields, clientWriter } from './client-record.ts';
import { addClient } from './new-client.ts';
import { HEALTH } from './personal-info.ts';
import { removeRequestedClient } from './removal.ts';

const CLIENTS = TrainerConstants.CLIENTS_PERMISSION;
/**
 * `changesOf` refuses a status that isn't among these keys, so a new status has to be added to the
 * constant first.
 */
const STATUSES: readonly string[] = ClientConstants.STATUS_ARRAY.map(({ key }) => key);

/**
 * Sorts names by English language rules instead of character codes, which would put "adam" after
 * "Zoe".
 */
const collator = new Intl.Collator('en');

const TEXTS = [
  'first',
  'last',
  'client_business_name',
  'email',
  'phone1',
  'phone2',
  'emergency_contact',
  'address',
  'city',
  'state',
  'zip',
  'occupation',
  'important_notes',
  'gender',
] as const;
const BILLING = ['billing_address', 'billing_city', 'billing_state', 'billing_zip'] as const;
const BIRTHDAY = ['birthday_day', 'birthday_month', 'birthday_year'] as const;

export const clients: Area = {
  codes: {
    clients: {
      who: 'both',
      needs: [],
      // The writer is built once for the context and then applied to each client in the sorted
      // list.
      get: (_request, context) =>
        clientsFor(context)
          .sort((a, b) => collator.compare(fullName(a), fullName(b)))
          .map(clientWriter(context)),
    },
    client: {
      who: 'both',
      writers: 'both',
      needs: CLIENTS,
      errorField: 'errors',
      // Both kinds of user send the same code, so the role decides here which fields can be saved
      // at all.
      set: (request, context) =>
        context.isClient ? saveBirthday(request, context) : saveClient(request, context),
      delete: (request, context) => {
        // `writers` lets clients in so that they can save a birthday, so deleting has to be
        // refused separately, before the record is looked up.
        if (context.isClient) throw refuse(NOT_ALLOWED);
        const client = clientFor(context, request['delete_id']);
        removeRequestedClient(context, client, request);
      },
    },
    client_info: {
      needs: CLIENTS,
      get: (request, context) => clientWriter(context)(requestedClient(context, request)),
    },
    edit_client_fields: {
      needs: CLIENTS,
      set: (request, context) => {
        context.clients.change(
          requestedClient(context, request).id,
          readSentFields(request, HEALTH, longText),
        );
      },
    },
    client_billing_address: {
      needs: CLIENTS,
      // Unlike the address parts, `use_billing_address` is written with every request, whatever
      // else was sent.
      set: (request, context) => {
        context.clients.change(requestedClient(context, request).id, {
          ...readSentFields(request, BILLING, text),
          use_billing_address: flag(request['use_billing_address']),
        });
      },
    },
    get_custom_client_fields: {
      needs: [],
      // Returns an object by field key, such as { shoe: { label: 'Shoe size' } }, without the
      // record ids.
      get: (_request, context) =>
        Object.fromEntries(
          clientFields(context)
            .all()
            .map(({ key, label }) => [key, { label }]),
        ),
    },
    send_activation_email: {
      needs: CLIENTS,
      set: (request, context) => {
        const client = requestedClient(context, request);
        if (!client.email) throw refuse('This client has no email address.');
        requireActive(context, [client]);
        invite(context, client);
      },
    },
    restore_password: {
      needs: CLIENTS,
      set: (request, context) => {
        const email = text(request['email']).toLowerCase();
        // Without the check for an empty `email`, a blank request would match every client who has
        // no address, as "" equals "".
        const found = clientsFor(context).filter((client) => email && client.email.toLowerCase() === email);
        if (found.length === 0) throw refuse('There is no client with this email address.');
        requireActive(context, found);
        // Clients can share an address, so a single call passes the accounts of all that were
        // found.
        mailPasswordLink(
          context.service,
          email,
          found.map(({ id }) => context.account(id, 'client')),
        );
      },
    },
  },
};

/**
 * The date stored here is what later tells `saveClient` that the client has been invited, so
 * sending and stamping belong together.
 */
function invite(context: Context, { id, email }: Stored<Client>): void {
  const subject = `Welcome to ${context.business.business_name}`;
  mailInvitation(context.service, email, subject, context.account(id, 'client'));
  context.clients.change(id, { sent_activation_email_date: timeOf(context.now) });
}

/** Refuses to send a password link if none of these clients could sign in with it. */
function requireActive(context: Context, found: readonly Stored<Client>[]): void {
  const isBarred = ({ id, status }: Stored<Client>) =>
    status === 'inactive' && !context.accounts.canReactivate(context.account(id, 'client'));
  const [client] = found;
  // One client who isn't barred is enough to go ahead: of an active and a barred one, the request
  // passes. `every` is true for an empty list, hence the check for `client`, which is also the one
  // named in the message.
  if (client && found.every(isBarred))
    throw refuse(markup`${fullName(client)} is inactive, so the link wouldn't work. Make them active first.`);
}

/**
 * Adds a client if the request has no usable `cid`, otherwise changes that one. The refusals
 * written out here come before the first write, and new ones belong there too, or custom fields
 * could be changed by a request that is then refused.
 */
function saveClient(request: Fields, context: Context): object {
  const id = idOf(request['cid']);
  const before = id ? clientFor(context, id) : undefined;
  const changes = changesOf(request);
  const isStatusLocked = context.isRestrictedBy(
    TrainerConstants.CLIENTS_PREVENT_CHANGING_CLIENT_STATUS_PERMISSION,
  );
  // Sending the current status again is accepted, so a locked user can still save other fields:
  // "active" to "active" passes, "active" to "inactive" doesn't.
  if (isStatusLocked && before && changes.status && changes.status !== before.status)
    throw refuse("You are not allowed to change a client's status.");
  if (!before && !(changes.first || changes.last)) throw refuse('Please enter first & last name');
  checkAddress(context, changes.email, before);

  // Has to run before `customValuesIn`, which needs the record ids of fields that are added by
  // this same request.
  saveCustomFields(request, context);
  const values = { ...changes, custom_values: customValuesIn(request, context, before) };
  const client = before
    ? changeClient(context.clients, before, values, clientVisibilityTest(context))
    : addClient(context, values);
  if (before) mailChangedAddress(context, client.id, before.email, client.email);
  const password = typeof request['password'] === 'string' ? request['password'] : '';
  const account = context.account(client.id, 'client');
  if (password) context.accounts.setPassword(account, password);
  // Looked up after the password is set, so a client who was just given one isn't invited again.
  const isInvited = client.sent_activation_email_date && !context.accounts.hasPassword(client.id);
  const isCorrected = client.email && client.email !== before?.email;
  if (isInvited && isCorrected && context.accounts.maySignIn(account)) invite(context, client);
  // Read again, as `invite` may have changed the record since it was saved.
  const record = clientWriter(context)(context.clients.get(client.id));
  return before ? { new_client: record, old_id: client.id } : { new_client: record, new_id: client.id };
}

/** The app sends all of these to save a birthday. */
const BIRTHDAY_REQUEST_FIELDS: readonly string[] = [...BIRTHDAY, 'cid', 'gender', 'email'];

/** The only part of this record that clients can change. `personal-info.ts` handles the rest. */
function saveBirthday(request: Fields, context: Context): object {
  // One unexpected name refuses the whole request. `gender` and `email` are tolerated but not
  // saved, as `birthdayIn` only reads the three birthday parts.
  if (Object.keys(request).some((name) => !BIRTHDAY_REQUEST_FIELDS.includes(name))) throw refuse(NOT_ALLOWED);
  const { id } = requestedClient(context, request);
  const client = context.clients.change(id, birthdayIn(request));
  return { new_client: clientWriter(context)(client), old_id: id };
}

/**
 * A part that is sent empty is stored as null, not as "".
 */
const birthdayIn = (request: Fields): Partial<Client> =>
  readSentFields(request, BIRTHDAY, (value) => text(value) || null);

/**
 * Reads only known fields, so other names in the request never reach the record. An empty status
 * adds no property and therefore keeps the current one.
 */
function changesOf(request: Fields): Partial<Client> {
  const status = text(request['status']);
  if (status && !STATUSES.includes(status)) throw refuse('Unknown status.');
  return {
    ...readSentFields(request, TEXTS, text),
    ...readSentFields(request, HEALTH, longText),
    ...birthdayIn(request),
    ...(status && { status: status as ClientStatus }),
    ...readSentFields(request, ['trainer_id'], idOf),
    ...readSentFields(request, ['default_session_cost'], (value) => (text(value) ? moneyOf(value) : null)),
    ...readSentFields(request, ['business_name_receipt_enabled', 'is_not_suspended_account'], flag),
  };
}

/** The form sends all custom fields. Any that is missing is deleted for all clients. */
function saveCustomFields(request: Fields, context: Context): void {
  const isRemoved = flag(request['extra_fields_total_removed']) === 1;
  // Saves that don't mention custom fields, such as one with just `cid` and `trainer_id`, must
  // stop here, or every field would be removed.
  if (!isRemoved && !('custom_field_label' in request)) return;
  const labels = isRemoved ? {} : fieldsOf(request['custom_field_label']);
  const fields = clientFields(context);
  const known = fields.all();
  // With known keys a and b, and a and c sent, this removes b. The loop below then adds c, and
  // changes a only if its label differs.
  for (const { id, key } of known) if (!Object.hasOwn(labels, key)) fields.remove(id);
  for (const [key, value] of Object.entries(labels)) {
    // Matching by key keeps the record and its id when a label changes, so the values that clients
    // have stored under that id stay attached.
    const field = known.find((other) => other.key === key);
    const label = text(value);
    if (!field) fields.add({ key: text(key), label });
    else if (field.label !== label) fields.change(field.id, { label });
  }
}

/** Values are stored by record id, so that a new field never inherits the values of a deleted one. */
function customValuesIn(request: Fields, context: Context, before?: Stored<Client>): Client['custom_values'] {
  // Keys without a field are ignored, and fields that weren't sent keep their value: { f1: 'x',
  // f2: 'y' } with only f1 sent as "z" becomes { f1: 'z', f2: 'y' }.
  const sent = fieldsOf(request['custom_field']);
  const values = clientFields(context)
    .where(({ key }) => Object.hasOwn(sent, key))
    .map(({ id, key }): [string, string] => [id, text(sent[key])]);
  return { ...before?.custom_values, ...Object.fromEntries(values) };
}
