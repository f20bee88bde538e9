/*
 * Lists a family and adds, changes and removes its members, for the business and for the client
 * who holds the master account. A family has no record of its own: members point to the master
 * through `parent_family_account_id`, and the master's is empty. Changes pass `checkMayChange`
 * before anything is looked up. Adding then goes through `addMember` and `addClient`, while a
 * removal by a client also informs the trainers and the inbox.
 */
import { isDeepStrictEqual } from 'node:util';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { NOTICES } from '../bookings/book-own.ts';
import { clientFor, isVisible } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import { Context, NOT_ALLOWED } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { byDate, events, isBooked, wordOf } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { notifyTrainersOfBooking } from '../events/notify.ts';
import { addToInbox } from '../messaging/send.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { addClient } from './new-client.ts';
import { removeRequestedClient } from './removal.ts';

const CLIENTS = TrainerConstants.CLIENTS_PERMISSION;
/** The limit for clients. The business can add more. */
const MAX_MEMBERS = 20;

export const family: Area = {
  codes: {
    get_list_family_accounts: {
      who: 'both',
      needs: [],
      get: (request, context) => {
        const client = clientFor(context, idOf(request['client_id']));
        // The id of any member leads to the whole family: a member gives its parent, a master
        // gives itself.
        const master = client.parent_family_account_id ?? client.id;
        const members = context.clients.where((other) => other.parent_family_account_id === master);
        // A client without members isn't a family, so the result is empty and not a list of one.
        if (members.length === 0) return [];
        // The master comes first. Each person is tested separately, as a trainer may see one
        // member but not the others.
        return [context.clients.get(master), ...members]
          .filter((member) => isVisible(context, member))
          .map(memberOf);
      },
    },
    add_family_account: { who: 'both', writers: 'both', needs: CLIENTS, set: saveMember },
    delete_family_account: {
      who: 'both',
      writers: 'both',
      needs: CLIENTS,
      delete: (request, context) => {
        checkMayChange(context);
        const member = clientFor(context, request['delete_id']);
        // Without a parent, the record is a master account or a client outside any family, and
        // neither can be removed here.
        if (!member.parent_family_account_id || member.id === context.clientId) {
          throw refuse("You can't remove yourself or the family's master account.");
        }
        if (!context.isClient) return removeRequestedClient(context, member, request);
        // The name is taken while the record still exists, as the inbox message needs it after the
        // removal.
        const who = fullName(member);
        const news = `${who} is no longer in the family. Their upcoming bookings have been cancelled.`;
        // Looks for bookings that still stand, so it has to run while the member is still booked.
        notifyTrainersOfLeaving(context, member.id, news);
        removeRequestedClient(context, member, request);
        addToInbox(context, { subject: `Removed: ${who}`, text: markup`${news}` });
      },
    },
  },
};

/** Each trainer gets one email about classes and one about sessions, which names the next one. */
function notifyTrainersOfLeaving(context: Context, member: string, news: string): void {
  const now = timeOf(context.now);
  const isUpcoming = (event: Event) => isBooked(event, member) && !event.cancelled && event.date > now;
  // Sorted by date so that the first event of each group below is the next one.
  const upcoming = events(context).where(isUpcoming).sort(byDate);
  // The notice is made in a context for the member's account, not for the master who sent the
  // request.
  const theirs = Context.as(context.service, context.account(member, 'client'));
  // Groups by kind of event and trainer: three sessions and one class with the same trainer make
  // two groups, so two notices.
  for (const [next] of Map.groupBy(upcoming, (one) => `${wordOf(one)} ${one.trainer_id}`).values())
    if (next)
      notifyTrainersOfBooking(theirs, next, NOTICES[wordOf(next)].cancelled, 'is no longer booked for', news);
}

/** Only the master account can change the family, and only if the business allows it. */
function checkMayChange(context: Context): void {
  if (!context.isClient) return;
  const { parent_family_account_id } = context.clients.get(context.clientId);
  if (parent_family_account_id || clientArea(context).disallow_clients_adding_family_members)
    throw refuse(NOT_ALLOWED);
}

/**
 * Adds a member if there is no `client_id`, otherwise renames that one. Only the two names and the
 * relationship are taken from the request.
 */
function saveMember(request: Fields, context: Context): void {
  checkMayChange(context);
  const master = clientFor(context, idOf(request['parent_client_id']));
  // Keeps families one level deep, which the list relies on when it takes a member's parent as the
  // master.
  if (master.parent_family_account_id)
    throw refuse("A family member can't have a family account of their own.");
  const names = {
    first: text(request['first']),
    last: text(request['last']),
    family_member_relationship: text(request['family_member_relationship']),
  };
  if (!names.first || !names.last) throw refuse('Please enter first & last name');
  const id = idOf(request['client_id']);
  if (!id) return addMember(context, master, names);
  const member = clientFor(context, id);
  // Also refuses a client without a family, so an existing client can't be moved into one this
  // way.
  if (member.parent_family_account_id !== master.id) throw refuse('This client belongs to another family.');
  context.clients.change(member.id, names);
}

type Names = Pick<Client, 'first' | 'last' | 'family_member_relationship'>;

function addMember(context: Context, master: Stored<Client>, names: Names): void {
  const members = context.clients.where((other) => other.parent_family_account_id === master.id);
  const who = fullName(names);
  // Ignores case, so "ife okafor" counts as "Ife Okafor".
  const hasSameName = (member: Client) => fullName(member).toLowerCase() === who.toLowerCase();
  // The client can't see these members, and would add them again.
  const isHidden = ({ status, is_not_suspended_account: canSignIn }: Client) =>
    status === 'inactive' ? master.status !== 'inactive' : context.isClient && !canSignIn;
  // Comes before the check for an identical member, which would otherwise end silently and leave
  // the user wondering why nobody appears.
  if (members.filter(hasSameName).some(isHidden))
    throw refuse(
      context.isClient
        ? markup`${who} is already in your family, but inactive. Please ask ${context.business.business_name}.`
        : markup`${who} is already in this family, but inactive. Make them active instead.`,
    );
  // Both parents may add the same child from their own phones.
  const isSame = ({ first, last, family_member_relationship }: Client) =>
    isDeepStrictEqual({ first, last, family_member_relationship }, names);
  // Ends without an error, so the second parent's request succeeds too. As it precedes the limit,
  // a repeat also works in a full family.
  if (members.some(isSame)) return;
  // Hidden members count, the master doesn't: with 19 members one more can be added, with 20 none.
  if (context.isClient && members.length >= MAX_MEMBERS)
    throw refuse(
      markup`You can add up to ${MAX_MEMBERS} family members. Please ask ${context.business.business_name} if you need more.`,
    );
  // New members start with the master's trainer and status.
  const { trainer_id, status } = master;
  addClient(context, {
    ...names,
    trainer_id,
    status,
    parent_family_account_id: master.id,
    is_not_suspended_account: 1,
  });
}

/**
 * Copies just these fields, so contact and health details stay out of the family list.
 */
function memberOf(client: Stored<Client>): object {
  const { id, first, last, photo_filename_webpath, color, parent_family_account_id } = client;
  return {
    id,
    first,
    last,
    photo_filename_webpath,
    color,
    main_account: parent_family_account_id ? 0 : 1,
    parent_family_account_id,
    family_member_relationship: client.family_member_relationship,
  };
}
