import { format, subDays } from 'date-fns';
import { addMoney } from '../../src/app/core/records/money.ts';
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import type { InvoiceItemType } from '../../src/app/invoices/invoice.constants.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import { clientAsked } from '../core/access.ts';
import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import { latestFirst } from '../core/list.ts';
import { fullName } from '../core/people.ts';
import { fieldsOf, groupBy, idsOf, pageOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { placeInMoney, placeOnInvoice } from '../events/billed-places.ts';
import { events } from '../events/event-record.ts';
import { invoices } from '../finances/invoice-record.ts';
import { charges, ledgerOf, owedIn, received } from '../finances/ledger.ts';
import type { Charge, Payment } from '../finances/ledger.ts';
import { onAccountOf } from '../finances/whose-money.ts';
import { owedFor } from '../packages/periods.ts';
import { clientMemberships, clientPackages, isRunning } from '../packages/records.ts';
import { eventCategories, eventLocations } from '../settings/lists.ts';

/** Something of a client that an invoice can bill. */
export interface Billable {
  readonly id: string;
  readonly type: InvoiceItemType;
  /** "yyyy-MM-dd", with a time where it has one. */
  readonly date: string;
  readonly isRunning: boolean;
  readonly description: string;
  readonly charge: number;
  /** By which the books have it; nothing while it isn't charged yet. */
  readonly charge_id: string | null;
  /** How the list of its kind shows it. */
  readonly row: object;
}

const count = (credits: number) => (credits === -1 ? 'unlimited' : String(credits));

/** Tells what is to be billed to one account: a family's has what all its members owe. */
type IsBilled = ReturnType<typeof onAccountOf>;

const SOURCES: Readonly<Record<InvoiceItemType, (context: Context, isBilled: IsBilled) => Billable[]>> = {
  event: (context, isBilled) =>
    events(context)
      .all()
      .flatMap((event) =>
        event.bookings.filter(isBilled).map((booking) => {
          const charge = placeInMoney(context, event, booking);
          return {
            id: booking.id,
            type: 'event' as const,
            date: event.date,
            isRunning: true,
            charge,
            charge_id: booking.charge_id,
            // A series goes on for years, and few of its events are shown at once.
            get description() {
              return placeOnInvoice(context, event, booking).description;
            },
            get row() {
              return {
                date: format(dateOf(event.date), 'dd MMM yyyy'),
                time: format(dateOf(event.date), 'h:mm aaa'),
                category: eventCategories(context).find(event.category_id)?.name ?? '',
                location: eventLocations(context).find(event.location_id)?.name ?? '',
                clients: fullName(context.clients.get(booking.client_id)),
                cost: charge,
              };
            },
          };
        }),
      ),
  package: (context, isBilled) =>
    clientPackages(context)
      .where((held) => isBilled(held) && !held.deleted)
      .map((held) => ({
        id: held.id,
        type: 'package',
        date: held.created,
        isRunning: isRunning(held),
        description: held.name,
        charge: owedIn(context, held.charge_id, held.owing),
        charge_id: held.charge_id,
        row: {
          package_name: held.name,
          sessions: count(held.count_sessions),
          classes: count(held.count_classes),
          cost: context.price(owedIn(context, held.charge_id, held.owing)),
        },
      })),
  membership: (context, isBilled) =>
    clientMemberships(context)
      .where(isBilled)
      .flatMap((held) => {
        const upfront = charges(context).find(held.charge_id);
        const owings = upfront
          ? [
              {
                id: held.id,
                date: held.start_date,
                charge: upfront.amount,
                charge_id: upfront.id,
                paid_period: 'Paid upfront',
              },
            ]
          : held.periods
              .filter(({ has_begun }) => has_begun)
              .map((period) => ({
                id: period.id,
                date: period.from,
                charge: owedIn(context, period.charge_id, owedFor(period)),
                charge_id: period.charge_id,
                paid_period: [period.from, subDays(dateOf(period.to), 1)]
                  .map((day) => format(typeof day === 'string' ? dateOf(day) : day, 'd MMM yyyy'))
                  .join(' - '),
              }));
        return owings.map(({ id, date, charge, charge_id, paid_period }) => ({
          id,
          type: 'membership' as const,
          date,
          isRunning: isRunning(held),
          description: `${held.membership_name}, ${paid_period}`,
          charge,
          charge_id,
          row: {
            membership_name: held.membership_name,
            sessions: count(held.count_sessions),
            classes: count(held.count_classes),
            paid_period,
            cost: context.price(charge),
          },
        }));
      }),
  product: (context, isBilled) =>
    clientProducts(context)
      .where(isBilled)
      .map(({ id, name, description, assigned, charge_id, product_price }) => {
        const charge = owedIn(context, charge_id, product_price);
        return {
          id,
          type: 'product',
          date: assigned,
          isRunning: true,
          description: name,
          charge,
          charge_id,
          row: { name, description, price: context.price(charge) },
        };
      }),
};

/** What costs nothing, or is paid with a credit, is on no invoice. */
export const billableOf = (context: Context, clientId: string, type: InvoiceItemType): Billable[] =>
  SOURCES[type](context, onAccountOf(context, clientId)).filter(({ charge }) => addMoney(charge) > 0);

/** By the id of what is billed: the number of the invoice that does. */
export function billedOn(context: Context, clientId: string, type: InvoiceItemType): Map<string, number> {
  const lines = invoices(context)
    .where(onAccountOf(context, clientId))
    .flatMap(({ lines, number }) =>
      lines.flatMap((line): [string, number][] =>
        line.type === type && line.item_id ? [[line.item_id, number]] : [],
      ),
    );
  return new Map(lines);
}

/** What is sold at the desk is paid on the same day, to the cent. */
const sumOfDay = ({ date, amount }: Charge | Payment) => `${date.slice(0, 10)} ${amount}`;

/** The charges that are paid by now: each by what was taken for it, then the oldest ones by all else that came in or was taken off. */
function paidCharges(context: Context, clientId: string): ReadonlySet<string> {
  const { charges, payments } = ledgerOf(context, clientId);
  const sold = new Map(charges.map((charge) => [sumOfDay(charge), charge.id]));
  const takenFor = groupBy(payments, (payment) => payment.charge_id ?? sold.get(sumOfDay(payment)) ?? '');
  const owed = latestFirst(charges)
    .reverse()
    .map(({ id, amount }) => {
      const taken = addMoney(...(takenFor.get(id) ?? []).map(received));
      return { id, amount, due: Math.max(0, addMoney(amount, -Math.max(0, taken))) };
    });
  let left = addMoney(...payments.map(received), ...owed.map(({ amount, due }) => addMoney(due, -amount)));
  const paid = new Set<string>();
  for (const { id, due } of owed) {
    left = addMoney(left, -due);
    if (left >= 0) paid.add(id);
    else left = 0;
  }
  return paid;
}

/** One page of what a client can be billed for. Each row says on which invoice it is already, and whether it is paid. */
export const billableRows =
  (type: InvoiceItemType): Handler =>
  (request, context) => {
    const { id: clientId } = clientAsked(context, request);
    const billed = billedOn(context, clientId, type);
    const found = billableOf(context, clientId, type).filter((item) => isAsked(item, request, billed));
    const paid = paidCharges(context, clientId);
    return pageOf(inOrder(found, request, context), request).map(({ id, row, charge_id }) => ({
      id,
      ...row,
      ...(paid.has(charge_id ?? '') && { is_paid: 1 }),
      ...(billed.has(id) && { invoiced: billed.get(id) }),
    }));
  };

/** Without a wish, what is over comes first: a series goes on for a year. */
function inOrder(items: readonly Billable[], request: Fields, context: Context): readonly Billable[] {
  const sorted = latestFirst(items);
  if (request['sortby'] === 'newest_to_oldest') return sorted;
  if (request['sortby'] === 'oldest_to_newest') return sorted.reverse();
  const tonight = `${dayOf(context.now)} 24`;
  const isComing = ({ date }: Billable) => date > tonight;
  return [...sorted.filter((item) => !isComing(item)), ...sorted.filter(isComing).reverse()];
}

function isAsked(item: Billable, request: Fields, billed: ReadonlyMap<string, number>): boolean {
  const invoiced = text(request['invoiced_filter']);
  const active = text(request['active_filter']);
  const range = fieldsOf(request['date_filter']);
  const day = item.date.slice(0, 10);
  const [from, to] = [text(range['from']).slice(0, 10), text(range['to']).slice(0, 10)];
  return (
    (invoiced === 'all' || (invoiced === 'already') === billed.has(item.id)) &&
    (!active || active === 'all' || (active === 'active') === item.isRunning) &&
    (!from || day >= from) &&
    (!to || day <= to)
  );
}

/** The lines for what was picked, by day; what is gone meanwhile is left out. */
export const invoiceItems: Handler = (request, context) => {
  const { id: clientId } = clientAsked(context, request);
  return InvoiceConstants.PICKED_IDS_FIELDS.flatMap(([type, field]) => {
    const ids = new Set(idsOf(request[field]));
    if (!ids.size) return [];
    const picked = billableOf(context, clientId, type).filter(({ id }) => ids.has(id));
    return latestFirst(picked)
      .reverse()
      .map(({ id, description, charge }) => ({ id, type, description, cost: charge, original_cost: charge }));
  });
};
