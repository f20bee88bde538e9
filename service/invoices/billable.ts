import { addMoney } from '../../src/app/core/records/money.ts';
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import type { InvoiceItemType } from '../../src/app/invoices/invoice.constants.ts';
import { expectedFamilyHoldings } from '../booking-payments/default-credits.ts';
import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { latestFirst } from '../core/list.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, idOf, idsOf, pageOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { requireKnownClient } from '../finances/former-clients.ts';
import { ledgerOf, receivedIn } from '../finances/ledger.ts';
import type { Charge } from '../finances/ledger.ts';
import { itemOf, paidItems } from '../finances/paid-items.ts';
import { nameOf } from '../packages/records.ts';
import { itemsOn } from './items.ts';
import type { Item } from './items.ts';

/** Items that a client can be billed for. Those that are free or paid with credits are left out. */
export const billableOf = (context: Context, clientId: string, type?: InvoiceItemType): Item[] =>
  [...itemsOn(context, clientId).values()].filter(
    (item) => (!type || item.type === type) && addMoney(item.cost) > 0,
  );

/**
 * The ids of paid charges. Payments for an item pay its charge. What is left of them, other payments and discounts pay the
 * oldest charges.
 */
function paidCharges(context: Context, clientId: string): ReadonlySet<string> {
  const ledger = ledgerOf(context, clientId);
  const { charges, payments } = ledger;
  const items = paidItems(ledger);
  const paymentsFor = Map.groupBy(payments, ({ id }) => items.get(id));
  // A discount is a negative charge, so it adds to what is left.
  const paidDirectly = (charge: Stored<Charge>) =>
    Math.min(charge.amount, receivedIn(paymentsFor.get(itemOf(charge)) ?? []));
  let left = addMoney(receivedIn(payments), ...charges.map((charge) => -paidDirectly(charge)));
  const paid = new Set<string>();
  for (const charge of latestFirst(charges).reverse()) {
    const due = addMoney(charge.amount, -paidDirectly(charge));
    if (due <= left) paid.add(charge.id);
    left = Math.max(0, addMoney(left, -due));
  }
  return paid;
}

/** Removed clients are allowed, too, as they can still be billed for what they owe. */
function clientIn(request: Fields, context: Context): string {
  const id = idOf(request['client_id'] ?? request['cid']) ?? '';
  requireKnownClient(context, id);
  return id;
}

/**
 * Returns a page of items to bill a client for, the invoices that have them, whether they are paid, and the package or
 * membership that will pay for them unless they are invoiced.
 */
export const billableRows =
  (type: InvoiceItemType): Handler =>
  (request, context) => {
    const clientId = clientIn(request, context);
    const found = billableOf(context, clientId, type).filter((item) => matchesFilters(item, request));
    const paid = paidCharges(context, clientId);
    const holdings = type === 'event' ? expectedFamilyHoldings(context, clientId) : undefined;
    return pageOf(sortItems(found, request, context), request).map(
      ({ id, row, price, charge_id, invoiced }) => {
        const holding = holdings?.get(id);
        return {
          id,
          ...row(price),
          ...(paid.has(charge_id ?? '') && { is_paid: 1 }),
          ...(holding && { covered_by: nameOf(holding) }),
          ...(invoiced !== undefined && { invoiced }),
        };
      },
    );
  };

/** By default, past items come before upcoming ones, as a series may have bookings for a whole year. */
function sortItems(items: readonly Item[], request: Fields, context: Context): readonly Item[] {
  const sorted = latestFirst(items);
  if (request['sortby'] === 'newest_to_oldest') return sorted;
  if (request['sortby'] === 'oldest_to_newest') return sorted.reverse();
  const today = dayOf(context.now);
  const isUpcoming = ({ date }: Item) => date.slice(0, 10) > today;
  return [...sorted.filter((item) => !isUpcoming(item)), ...sorted.filter(isUpcoming).reverse()];
}

function matchesFilters(item: Item, request: Fields): boolean {
  const invoiced = text(request['invoiced_filter']);
  const active = text(request['active_filter']);
  const range = fieldsOf(request['date_filter']);
  const day = item.date.slice(0, 10);
  const [from, to] = [text(range['from']).slice(0, 10), text(range['to']).slice(0, 10)];
  return (
    (invoiced === 'all' || (invoiced === 'already') === (item.invoiced !== undefined)) &&
    (!active || active === 'all' || (active === 'active') === item.isRunning) &&
    (!from || day >= from) &&
    (!to || day <= to)
  );
}

/** Returns invoice lines for the selected items, sorted by date. Items that no longer exist are left out. */
export const invoiceItems: Handler = (request, context) => {
  const clientId = clientIn(request, context);
  return InvoiceConstants.PICKED_IDS_FIELDS.flatMap(([type, field]) => {
    const ids = new Set(idsOf(request[field]));
    if (!ids.size) return [];
    const picked = billableOf(context, clientId, type).filter(({ id }) => ids.has(id));
    return latestFirst(picked)
      .reverse()
      .map(({ id, description, price }) => ({
        id,
        type,
        description: description(),
        cost: price,
        original_cost: price,
      }));
  });
};
