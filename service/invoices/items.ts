import { format, subDays } from 'date-fns';
import type { InvoiceItemType } from '../../src/app/invoices/invoice.constants.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { placeInMoney, placeOnInvoice, placeText } from '../events/billed-places.ts';
import { events } from '../events/event-record.ts';
import { namesInBooks } from '../finances/former-clients.ts';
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
  /** By which the books have it; nothing while it isn't charged yet. */
  readonly charge_id: string | null;
  /** Of all that a client has had, few are ever shown. */
  readonly description: () => string;
  /** How the list of its kind shows it at this price. */
  readonly row: (price: number) => object;
}

const count = (credits: number) => (credits === -1 ? 'unlimited' : String(credits));

/** Tells what is to be billed to one account: a family's has what all its members owe. */
type IsBilled = ReturnType<typeof onAccountOf>;

const placeRow = (date: string, clients: string, cost: number) => ({
  date: format(dateOf(date), 'dd MMM yyyy'),
  time: format(dateOf(date), 'h:mm aaa'),
  category: '',
  location: '',
  clients,
  cost,
});

const places = (context: Context, isBilled: IsBilled): Item[] =>
  events(context)
    .all()
    .flatMap((event) =>
      event.bookings.filter(isBilled).map((booking) => ({
        id: booking.id,
        type: 'event' as const,
        date: event.date,
        isRunning: true,
        cost: placeInMoney(context, event, booking),
        charge_id: booking.charge_id,
        description: () => placeOnInvoice(context, event, booking),
        row: (price) => ({
          ...placeRow(event.date, namesInBooks(context)(booking.client_id), price),
          category: eventCategories(context).find(event.category_id)?.name ?? '',
          location: eventLocations(context).find(event.location_id)?.name ?? '',
        }),
      })),
    );

const packs = (context: Context, isBilled: IsBilled): Item[] =>
  clientPackages(context)
    .where((held) => isBilled(held) && !held.deleted)
    .map((held) => ({
      id: held.id,
      type: 'package',
      date: held.created,
      isRunning: isRunning(held),
      cost: owedIn(context, held.charge_id, held.owing),
      charge_id: held.charge_id,
      description: () => held.name,
      row: (price) => ({
        package_name: held.name,
        sessions: count(held.count_sessions),
        classes: count(held.count_classes),
        cost: context.price(price),
      }),
    }));

const periods = (context: Context, isBilled: IsBilled): Item[] =>
  clientMemberships(context)
    .where(isBilled)
    .flatMap((held) => {
      const upfront = { ...held, date: held.start_date, price: 0, text: () => 'Paid upfront' };
      const begun = held.periods
        .filter((period) => period.has_begun && !isPrepaid(held, period))
        .map((period) => ({
          ...period,
          date: period.from,
          price: owedFor(period),
          text: () =>
            [dateOf(period.from), subDays(dateOf(period.to), 1)]
              .map((day) => format(day, 'd MMM yyyy'))
              .join(' - '),
        }));
      return [...(held.upfront_paid ? [upfront] : []), ...begun].map(
        ({ id, date, charge_id, price: full, text }): Item => ({
          id,
          type: 'membership',
          date,
          isRunning: isRunning(held),
          cost: owedIn(context, charge_id, full),
          charge_id,
          description: () => `${held.membership_name}, ${text()}`,
          row: (price) => ({
            membership_name: held.membership_name,
            sessions: count(held.count_sessions),
            classes: count(held.count_classes),
            paid_period: text(),
            cost: context.price(price),
          }),
        }),
      );
    });

const goods = (context: Context, isBilled: IsBilled): Item[] =>
  clientProducts(context)
    .where(isBilled)
    .map(({ id, name, description, assigned, charge_id, product_price }) => ({
      id,
      type: 'product',
      date: assigned,
      isRunning: true,
      cost: owedIn(context, charge_id, product_price),
      charge_id,
      description: () => name,
      row: (price) => ({ name, description, price: context.price(price) }),
    }));

/** All that an account has, by the id that lines of invoices have for it. */
export const itemsOn = (context: Context, isBilled: IsBilled): ReadonlyMap<string, Item> =>
  new Map(
    [places, packs, periods, goods].flatMap((of) => of(context, isBilled)).map((item) => [item.id, item]),
  );

/** What the books alone still know: places in deleted events, and of those who were removed. */
export function itemsLeft(context: Context, isBilled: IsBilled, items: ReadonlyMap<string, Item>): Item[] {
  const nameOf = namesInBooks(context);
  return charges(context)
    .where((charge) => isBilled(charge) && charge.item_id !== undefined && !items.has(charge.item_id))
    .map(({ id, item_id = '', client_id, account_id, date, amount, description }) => ({
      id: item_id,
      type: 'event',
      date,
      isRunning: false,
      cost: amount,
      charge_id: id,
      description: () => placeText(description, date, account_id && nameOf(client_id)),
      row: (price) => placeRow(date, nameOf(client_id), price),
    }));
}
