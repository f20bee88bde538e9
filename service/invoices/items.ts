/*
 * Gathers what can be billed to a client's account into one map, with the price that holds for
 * each entry. Four sources turn bookings, packages, memberships and products into the same plain
 * shape, and a fifth does so for charges, so that something charged can still turn up when its own
 * record doesn't. itemsOn hands the same account test to these sources, drops what was charged to
 * another account, lets records win over bare charges, and then lays the prices agreed on invoices
 * over the items' own. Descriptions and rows are functions, to be run when a list needs them.
 */
import { format, subDays } from 'date-fns';
import type { InvoiceItemType } from '../../src/app/invoices/invoice.constants.ts';
import { amountForBooking, invoiceText, describeBooking } from '../booking-payments/billed-bookings.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayText } from '../core/dates.ts';
import { events } from '../events/event-record.ts';
import { onAccountOf } from '../finances/account-of.ts';
import { clientNames } from '../finances/former-clients.ts';
import { invoicedPrices, invoices, priceBy } from '../finances/invoice-record.ts';
import { charges, amountOwed } from '../finances/ledger.ts';
import { creditsGiven } from '../packages/credits.ts';
import { isPrepaid } from '../packages/membership-periods.ts';
import { owedFor } from '../packages/periods.ts';
import { clientMemberships, clientPackages, isRunning } from '../packages/records.ts';
import { eventCategories, eventLocations } from '../settings/lists.ts';

/** A client's booking or purchase that can be on an invoice, with its own price. */
interface PlainItem {
  readonly id: string;
  readonly type: InvoiceItemType;
  /** "yyyy-MM-dd", with a time if it has one. */
  readonly date: string;
  /**
   * False for an entry known from its charge alone. Bookings and products count as running; for
   * packages and memberships their record decides.
   */
  readonly isRunning: boolean;
  readonly cost: number;
  /** Null if it isn't charged yet. */
  readonly charge_id: string | null;
  /** A function, as most items are never shown. */
  readonly description: () => string;
  /** The fields for the list of its type, with this price. */
  readonly row: (price: number) => object;
  /** Only its charge is left. */
  readonly hasOnlyCharge?: true;
}

export interface Item extends PlainItem {
  /** The price on the latest invoice that has the item, or else its own. */
  readonly price: number;
  /** The number of that invoice. */
  readonly invoiced?: number;
}

/** Returns items of one type for an account, which for a family includes all members. */
type Source = (context: Context, isBilled: ReturnType<typeof onAccountOf>) => PlainItem[];

/**
 * -1 is the mark for no limit. 0 is shown as "0", so an empty allowance still reads as a number.
 */
const credits = (count: number) => (count === -1 ? 'unlimited' : String(count));

/**
 * Category and location start blank, because a bare charge has no event to take them from.
 * bookingItems writes its own values over them.
 */
const bookingRow = (context: Context, date: string, clientId: string) => ({
  date: dayText(date),
  time: format(dateOf(date), 'h:mm aaa'),
  category: '',
  location: '',
  clients: clientNames(context)(clientId),
});

const bookingItems: Source = (context, isBilled) =>
  events(context)
    .all()
    .flatMap((event) =>
      event.bookings.filter(isBilled).map((booking) => ({
        id: booking.id,
        type: 'event',
        date: event.date,
        isRunning: true,
        cost: amountForBooking(context, event, booking),
        charge_id: booking.charge_id,
        description: () => invoiceText(context, event, booking),
        // The spread has to come first, so that the category and location after it replace the
        // blanks from bookingRow. One that isn't found in the settings stays blank.
        row: (cost) => ({
          ...bookingRow(context, event.date, booking.client_id),
          category: eventCategories(context).find(event.category_id)?.name ?? '',
          location: eventLocations(context).find(event.location_id)?.name ?? '',
          cost,
        }),
      })),
    );

const packageItems: Source = (context, isBilled) =>
  clientPackages(context)
    .where((holding) => isBilled(holding) && !holding.deleted)
    .map(({ id, charge_id, created, name, owing, count_sessions, count_classes, type }) => ({
      id,
      type: 'package',
      date: created,
      isRunning: isRunning({ type }),
      charge_id,
      cost: amountOwed(context, charge_id, owing),
      description: () => name,
      row: (price) => ({
        package_name: name,
        sessions: credits(count_sessions),
        classes: credits(count_classes),
        cost: context.price(price),
      }),
    }));

const daysText = (...days: Date[]) => days.map((day) => format(day, 'd MMM yyyy')).join(' - ');

const membershipItems: Source = (context, isBilled) =>
  clientMemberships(context)
    .where(isBilled)
    .flatMap((membership) => {
      // Builds an entry for the membership itself or for one of its periods. That is why the id
      // and charge are passed in, while the name and the running state come from the membership.
      const item = (
        { id, charge_id }: Pick<typeof membership, 'id' | 'charge_id'>,
        date: string,
        full: number,
        text: () => string,
      ): PlainItem => ({
        id,
        type: 'membership',
        date,
        isRunning: isRunning(membership),
        charge_id,
        cost: amountOwed(context, charge_id, full),
        description: () => `${membership.membership_name}, ${text()}`,
        // The date passed on is the start of this entry and not today. The flag picks the kind of
        // credit: false for sessions, true for classes.
        row: (price) => ({
          membership_name: membership.membership_name,
          sessions: credits(creditsGiven(membership, false, date)),
          classes: credits(creditsGiven(membership, true, date)),
          paid_period: text(),
          cost: context.price(price),
        }),
      });
      const started = membership.periods.filter(
        (period) => period.has_begun && !isPrepaid(membership, period),
      );
      // The upfront entry uses the membership's id and a full price of 0, while periods have ids
      // of their own. A period's end is the first day after it, so one from 2026-03-10 to
      // 2026-03-17 reads "10 Mar 2026 - 16 Mar 2026".
      return [
        ...(membership.upfront_paid
          ? [item(membership, membership.start_date, 0, () => 'Paid upfront')]
          : []),
        ...started.map((period) =>
          item(period, period.from, owedFor(period), () =>
            daysText(dateOf(period.from), subDays(dateOf(period.to), 1)),
          ),
        ),
      ];
    });

const productItems: Source = (context, isBilled) =>
  clientProducts(context)
    .where(isBilled)
    .map(({ id, name, description, assigned, charge_id, product_price }) => ({
      id,
      type: 'product',
      date: assigned,
      isRunning: true,
      charge_id,
      cost: amountOwed(context, charge_id, product_price),
      description: () => name,
      row: (price) => ({ name, description, price: context.price(price) }),
    }));

/** Items charged to an account, including spots in deleted events and items of removed clients. */
const chargedItems: Source = (context, isBilled) =>
  charges(context)
    .where(isBilled)
    .flatMap(({ id: charge_id, item_id: id, client_id, account_id, date, amount, description }) => {
      // A charge without an item_id has no id that an invoice line could use, so it gives no
      // entry.
      if (!id) return [];
      return {
        id,
        type: 'event',
        date,
        isRunning: false,
        hasOnlyCharge: true,
        charge_id,
        cost: amount,
        description: () => describeBooking(description, date, account_id && clientNames(context)(client_id)),
        row: (cost) => ({ ...bookingRow(context, date, client_id), cost }),
      };
    });

/** All items on a client's account, by the id that invoice lines use. */
export function itemsOn(context: Context, clientId: string): ReadonlyMap<string, Item> {
  const isBilled = onAccountOf(context, clientId);
  // Items charged to a family stay on its account, even if the member has since left.
  const isHere = ({ charge_id }: PlainItem) => {
    // An item without a charge stays. One that was charged to another account is dropped, even if
    // its client belongs to this account now.
    const charge = charges(context).find(charge_id);
    return !charge || isBilled(charge);
  };
  const stored = [bookingItems, packageItems, membershipItems, productItems]
    .flatMap((source) => source(context, isBilled))
    .filter(isHere);
  // A charged booking comes up twice, as a record and as a charge. The record is kept, as it knows
  // the event's category and location.
  const ids = new Set(stored.map(({ id }) => id));
  const onlyCharged = chargedItems(context, isBilled).filter(({ id }) => !ids.has(id));
  const agreed = invoicedPrices(invoices(context).where(isBilled));
  return new Map(
    [...stored, ...onlyCharged].map((item) => {
      // An item with a cost of 20 that its latest invoice bills at 15 gets the price 15 and keeps
      // 20 as its cost. If no invoice has the item, last is undefined, and so is invoiced.
      const last = agreed.get(item.id);
      return [item.id, { ...item, price: priceBy(last, item.cost), invoiced: last?.invoice.number }];
    }),
  );
}
