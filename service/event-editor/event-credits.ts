import { TrainerConstants as Right } from '../../src/app/core/constants/trainer.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { suspend } from '../booking-payments/cancel-event.ts';
import { FREE, isSameCredit, paidAs, settle } from '../booking-payments/settle.ts';
import { clientVisibilityTest } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { Refusal } from '../core/refusal.ts';
import { fieldsOf, idOf, idsOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events } from '../events/event-record.ts';
import type { Booking } from '../events/event-record.ts';
import { eventFor, hidesPrices, mayEdit, namesFor } from '../events/event-rights.ts';
import { creditsFor, hasBothKinds, paidWith, nameOfPayingHolding } from '../packages/pay-with-credits.ts';
import type { Credit, PaidWith } from '../packages/pay-with-credits.ts';
import { clientMemberships, clientPackages, leftText } from '../packages/records.ts';
import { renewalLine } from '../packages/renewal.ts';

/** Whether a booking is paid or reconciled, so that the trainer can no longer choose a credit for it. */
const isPaid = (context: Context, booking: Booking) =>
  booking.is_reconciled === 1 || paidAs(context, booking) !== '';

/** Names the packages and memberships to choose from, by id, and the one that is used now. */
function titlesOf(context: Context, credits: readonly Credit[], used: PaidWith): object {
  const offers = credits.map(({ name, left, renewal, ...ids }) => {
    const line = isSameCredit(ids, used) ? '' : renewalLine(context, renewal, !hidesPrices(context));
    return { ...ids, title: `${name} (${leftText(left)})`, renewal: line };
  });
  // A package whose last credit was used for this event still pays for it.
  const all = [{ ...used, title: nameOfPayingHolding(context, used), renewal: '' }, ...offers];
  const titles = (field: keyof PaidWith, key: string) =>
    Object.fromEntries(
      all.flatMap(({ title, renewal, ...one }) =>
        one[field] && title ? [[one[field], { [key]: markup`${title}`, ...(renewal && { renewal }) }]] : [],
      ),
    );
  return {
    packages: titles('client_package_id', 'package_name_f'),
    memberships: titles('client_membership_id', 'membership_name_f'),
  };
}

/**
 * The packages and memberships with which each client could pay for an event, saved or not. The trainer can choose any, even if
 * clients can't book with it.
 */
function servicesToDeduct(request: Fields, context: Context): object {
  const id = idOf(request['event_id']);
  const event = id ? eventFor(context, id) : undefined;
  const requested = {
    id: id ?? '',
    date: text(request['event_date']) || (event?.date ?? ''),
    is_class: request['eventtype'] === 'class' ? 1 : 0,
    description: '',
    session_type_id: '',
  } as const;
  // Family members share their credits, e.g. those of two memberships.
  const taken: PaidWith[] = [];
  const isLeft = (credit: Credit) =>
    credit.left < 0 || taken.filter((other) => isSameCredit(other, credit)).length < credit.left;
  const offerFor = (client: string): object => {
    const booking = event?.bookings.find(({ client_id }) => client_id === client);
    const used = { client_package_id: null, client_membership_id: null, ...booking };
    const credits = creditsFor(context, client, requested, booking);
    // With both a package and a membership, the trainer has to choose.
    const isKept = used.client_package_id || used.client_membership_id || hasBothKinds(credits);
    const proposed = isKept ? used : (credits.find(isLeft) ?? credits[0] ?? used);
    if (!isKept && !(booking && isPaid(context, booking))) taken.push(proposed);
    return {
      ...titlesOf(context, credits, used),
      client_package_id: proposed.client_package_id,
      membership_owing_id: proposed.client_membership_id,
    };
  };
  const sees = clientVisibilityTest(context);
  const clients = idsOf(request['clients_ids']).filter(
    (client) => context.clients.find(client) && sees(client),
  );
  return Object.fromEntries(clients.map((client) => [client, offerFor(client)]));
}

/**
 * Uses the credits chosen for each client, except for bookings that are paid or reconciled. If a client's
 * credit is gone, the others are still saved, and the error names that client.
 */
function saveServices(request: Fields, context: Context): object | undefined {
  const event = eventFor(context, request['event_id'], mayEdit);
  const chosen = fieldsOf(request['subs']);
  const refused: string[] = [];
  const sees = clientVisibilityTest(context);
  const isMeant = ({ client_id }: Booking) => Object.hasOwn(chosen, client_id) && sees(client_id);
  const bookings = [...event.bookings];
  for (const [index, booking] of bookings.entries()) {
    if (!isMeant(booking) || isPaid(context, booking)) continue;
    const { client_package_id, membership_owing_id } = fieldsOf(chosen[booking.client_id]);
    const holding =
      clientPackages(context).find(idOf(client_package_id)) ??
      clientMemberships(context).find(idOf(membership_owing_id));
    const cost = holding ? { ...FREE, ...paidWith(holding) } : FREE;
    try {
      const saved = event.cancelled
        ? suspend(context, event, booking, cost)
        : settle(context, event, booking, cost);
      bookings[index] = { ...saved, is_without_credit: holding ? undefined : true };
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      refused.push(namesFor(context, event)(context.clients.get(booking.client_id)));
    }
  }
  events(context).change(event.id, { bookings });
  return refused.length ? { error: markup`No credit could be used for ${refused.join(', ')}.` } : undefined;
}

/**
 * Staff who look after clients or book them can see clients' credits. Staff who only reconcile get them with
 * the event, for the clients who are booked.
 */
const SEES_HOLDINGS = [
  Right.CLIENTS_PERMISSION,
  Right.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION,
  Right.CALENDAR_OWN_EDIT_PERMISSION,
  Right.CALENDAR_ALL_EDIT_PERMISSION,
];

export const eventCreditCodes: Area = {
  codes: {
    specify_service_to_deduct: { needs: SEES_HOLDINGS, get: servicesToDeduct },
    save_subs: { needs: [], set: saveServices },
  },
};
