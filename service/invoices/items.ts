import { format, subDays } from 'date-fns';
import type { InvoiceItemType } from '../../src/app/invoices/invoice.constants.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayText } from '../core/dates.ts';
import { placeInMoney, placeOnInvoice, placeText } from '../events/billed-places.ts';
import { events } from '../events/event-record.ts';
import { namesInBooks } from '../finances/former-clients.ts';
import { agreedOn, invoices, priceBy } from '../finances/invoice-record.ts';
import { charges, owedIn } from '../finances/ledger.ts';
import type { onAccountOf } from '../finances/whose-money.ts';
import { isPrepaid } from '../packages/membership-periods.ts';
import { owedFor } from '../packages/periods.ts';
import { clientMemberships, clientPackages, isRunning } from '../packages/records.ts';
import { eventCategories, eventLocations } from '../settings/lists.ts';

/** Something of a client that an invoice can bill. */
export interface Item {
  readonly id: string;
  readonly type: InvoiceItemType;
  /** "yyyy-MM-dd", with a time where it has one. */
  readonly date: string;
  readonly isRunning: boolean;
  /** What it costs by itself, whatever was agreed on an invoice. */
  readonly cost: number;
  /** What it costs as it was agreed on the last invoice that bills it, and that one's number. */
  readonly price: number;
  readonly invoiced?: number;
  /** By which the books have it; nothing while it isn't charged yet. */
  readonly charge_id: string | null;
  /** Of all that a client has had, few are ever shown. */
  readonly description: () => string;
  /** How the list of its kind shows it at this price. */
  readonly row: (price: number) => object;
  /** The books alone still know it. */
  readonly isLeft?: true;
}

/** Tells what is to be billed to one account: a family's has what all its members owe. */
type Source = (
  context: Context,
  isBilled: ReturnType<typeof onAccountOf>,
) => Omit<Item, 'price' | 'invoiced'>[];

const credits = (count: number) => (count === -1 ? 'unlimited' : String(count));

const placeRow = (context: Context, date: string, clientId: string) => ({
  date: dayText(date),
  time: format(dateOf(date), 'h:mm aaa'),
  category: '',
  location: '',
  clients: namesInBooks(context)(clientId),
});

const places: Source = (context, isBilled) =>
  events(context)
    .all()
    .flatMap((event) =>
      event.bookings.filter(isBilled).map((booking) => ({
        id: booking.id,
        type: 'event',
        date: event.date,
        isRunning: true,
        cost: placeInMoney(context, event, booking),
        charge_id: booking.charge_id,
        description: () => placeOnInvoice(context, event, booking),
        row: (cost) => ({
          ...placeRow(context, event.date, booking.client_id),
          category: eventCategories(context).find(event.category_id)?.name ?? '',
          location: eventLocations(context).find(event.location_id)?.name ?? '',
          cost,
        }),
      })),
    );

const packs: Source = (context, isBilled) =>
  clientPackages(context)
    .where((held) => isBilled(held) && !held.deleted)
    .map(({ id, charge_id, created, name, owing, count_sessions, count_classes, type }) => ({
      ...{ id, type: 'package', date: created, isRunning: isRunning({ type }), charge_id },
      cost: owedIn(context, charge_id, owing),
      description: () => name,
      row: (price) => ({
        package_name: name,
        sessions: credits(count_sessions),
        classes: credits(count_classes),
        cost: context.price(price),
      }),
    }));

const daysText = (...days: Date[]) => days.map((day) => format(day, 'd MMM yyyy')).join(' - ');

const periods: Source = (context, isBilled) =>
  clientMemberships(context)
    .where(isBilled)
    .flatMap((held) => {
      const item = (
        { id, charge_id }: Pick<typeof held, 'id' | 'charge_id'>,
        date: string,
        full: number,
        text: () => string,
      ): ReturnType<Source>[number] => ({
        ...{ id, type: 'membership', date, isRunning: isRunning(held), charge_id },
        cost: owedIn(context, charge_id, full),
        description: () => `${held.membership_name}, ${text()}`,
        row: (price) => ({
          membership_name: held.membership_name,
          sessions: credits(held.count_sessions),
          classes: credits(held.count_classes),
          paid_period: text(),
          cost: context.price(price),
        }),
      });
      const begun = held.periods.filter((period) => period.has_begun && !isPrepaid(held, period));
      return [
        ...(held.upfront_paid ? [item(held, held.start_date, 0, () => 'Paid upfront')] : []),
        ...begun.map((period) =>
          item(period, period.from, owedFor(period), () =>
            daysText(dateOf(period.from), subDays(dateOf(period.to), 1)),
          ),
        ),
      ];
    });

const goods: Source = (context, isBilled) =>
  clientProducts(context)
    .where(isBilled)
    .map(({ id, name, description, assigned, charge_id, product_price }) => ({
      ...{ id, type: 'product', date: assigned, isRunning: true, charge_id },
      cost: owedIn(context, charge_id, product_price),
      description: () => name,
      row: (price) => ({ name, description, price: context.price(price) }),
    }));

/**
 * All that an account has, by the id that lines of invoices have for it, and what the books alone still know: places in deleted
 * events, and of those who were removed.
 */
export function itemsOn(...asked: Parameters<Source>): ReadonlyMap<string, Item> {
  const [context, isBilled] = asked;
  const agreed = agreedOn(invoices(context).where(isBilled));
  const items = new Map<string, Item>();
  const add = (item: ReturnType<Source>[number]) => {
    const last = agreed.get(item.id);
    items.set(item.id, { ...item, price: priceBy(last, item.cost), invoiced: last?.invoice.number });
  };
  // What was charged to a family stays on its account, whoever has left it since.
  const isHere = ({ charge_id }: Pick<Item, 'charge_id'>) => {
    const charge = charges(context).find(charge_id);
    return !charge || isBilled(charge);
  };
  for (const source of [places, packs, periods, goods])
    source(...asked)
      .filter(isHere)
      .forEach(add);
  const left = charges(context).where(
    (one) => isBilled(one) && Boolean(one.item_id) && !items.has(one.item_id ?? ''),
  );
  for (const { id: charge_id, item_id: id = '', client_id, account_id, date, amount, description } of left)
    add({
      ...{ id, type: 'event', date, isRunning: false, isLeft: true, charge_id, cost: amount },
      description: () => placeText(description, date, account_id && namesInBooks(context)(client_id)),
      row: (cost) => ({ ...placeRow(context, date, client_id), cost }),
    });
  return items;
}
