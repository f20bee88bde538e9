import { ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { ClientSettingsConstants as Rule } from '../../src/app/core/constants/client-settings.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientFor, clientVisibilityTest } from '../core/access.ts';
import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { requiredName } from '../core/list.ts';
import { justMadeTest, once } from '../core/once.ts';
import { fullName, trainerName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { countOf, flag, idsOf, omit, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { accountOf } from '../finances/account-of.ts';
import { takesOnlinePayments } from '../settings/provider-options.ts';
import { siteOf } from '../settings/web-address.ts';

export interface PromoCode {
  readonly subscription_type: string;
  readonly promocode: string;
  /** In percent. */
  readonly discount: number;
  /** When it got this code: "yyyy-MM-dd HH:mm:ss". Earlier purchases don't count towards a limit. */
  readonly since?: string;
}

export interface ServiceCategory {
  readonly service: string;
  readonly name: string;
  readonly order: number;
}

/** Each type has its own promo codes and categories. */
export const SOLD_TYPES: readonly string[] = [
  ServiceConstants.PRODUCT_TYPE,
  ServiceConstants.PACKAGE_TYPE,
  ServiceConstants.MEMBERSHIP_TYPE,
];

export const SELL_PERMISSION = TrainerConstants.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION;

export const promoCodes = (context: Context): Collection<PromoCode> => context.collection('promo_code');
export const serviceCategories = (context: Context): Collection<ServiceCategory> =>
  context.collection('service_category');

export function inOrder<T extends { readonly order: number }>(items: readonly T[]): T[] {
  return items.toSorted((a, b) => a.order - b.order);
}

/** The common fields of products, packages and memberships. */
export interface Sold {
  readonly name: string;
  /** Empty if there is none. */
  readonly service_category_id: string;
  readonly payment_category_id: string;
  readonly allow_purchase: 0 | 1;
  /** The promo codes that can be used for it. */
  readonly discounts_ids: readonly string[];
  /** How often each client can use a promo code for it. 0 for unlimited. */
  readonly allow_limit_discount: number;
  readonly order: number;
}

/** Empty if the category was removed while the form was open. */
export function requestedCategory(request: Fields, context: Context, type: string): string {
  const category = serviceCategories(context).find(text(request['service_category_id']));
  return category?.service === type ? category.id : '';
}

/** Whether clients can get an item of this price in the store. Free items don't need online payments. */
export const isForSale = (context: Context, { allow_purchase }: Sold, price: number): boolean =>
  allow_purchase === 1 && (!price || takesOnlinePayments(context));

/** Reads the common fields from a request, leaving out deleted promo codes. */
export function readSoldFields(
  request: Fields,
  context: Context,
  type: string,
  before: Sold | undefined,
): Sold {
  return {
    name: requiredName(request['name']),
    payment_category_id: text(request['payment_category_id']),
    allow_purchase: flag(request['allow_purchase']),
    allow_limit_discount: countOf(request['allow_limit_discount']),
    order: before?.order ?? Number.MAX_SAFE_INTEGER,
    discounts_ids: idsOf(request['discounts_ids']).filter(
      (id) => promoCodes(context).find(id)?.subscription_type === type,
    ),
    service_category_id: requestedCategory(request, context, type),
  };
}

/** The client, and the seller. */
export interface Sale {
  readonly client_id: string;
  /** The trainer's id, or null if the client bought it in the store. */
  readonly sold_by?: string | null;
}

interface Held extends Sale {
  readonly discount_id?: string | null;
  /** Only set for packages and memberships, which can end. */
  readonly type?: string;
  readonly deleted?: 0 | 1;
  /** The date of the sale: `created` for packages and memberships, `assigned` for products. */
  readonly created?: string;
  readonly assigned?: string;
}

const holdings = (context: Context, type: string): Collection<Held & Fields> =>
  context.collection(`client_${type}`);

export const isActive = ({ type = 'active' }: Held): boolean => type === 'active';

/** The packages and memberships in the catalogue with which clients can book a class. */
const acceptedBy = (context: Context, event: Fields): readonly string[] =>
  [ServiceConstants.PACKAGE_TYPE, ServiceConstants.MEMBERSHIP_TYPE].flatMap((type) =>
    idsOf(event[`restrict_booking_${type}_ids`]).filter((id) => context.collection(type).find(id)),
  );

/** The upcoming classes that clients can only book with certain packages and memberships. */
function restrictedClasses(context: Context): readonly Fields[] {
  const now = timeOf(context.now);
  const events: Collection<Fields> = context.collection('event');
  return events.where(
    ({ date, is_class, cancelled, restrict_booking_opts }) =>
      text(date) > now &&
      is_class === 1 &&
      !cancelled &&
      restrict_booking_opts === Rule.BOOKING_PACKACE_MEMBERSHIP,
  );
}

/**
 * The items of one type, each with its number of active clients and the classes that require it. Counts only
 * clients that the signed-in user can see.
 */
export function itemsOf<T extends { readonly order: number }>(
  context: Context,
  type: string,
  items: Collection<T>,
) {
  const sees = clientVisibilityTest(context);
  const byItem = Map.groupBy(
    holdings(context, type).where((one) => isActive(one) && sees(one.client_id)),
    (one) => text(one[`${type}_id`]),
  );
  // If a class accepts another one too, new clients can still book it after this one was removed.
  const classes = restrictedClasses(context).map((event) => ({
    event,
    accepted: acceptedBy(context, event),
  }));
  const classesWith = (id: string) =>
    classes.filter(({ accepted }) => accepted.length === 1 && accepted[0] === id).map(({ event }) => event);
  return inOrder(items.all()).map((item) => ({
    ...item,
    classes: [...new Set(classesWith(item.id).map(({ description }) => text(description)))],
    active_clients: new Set(byItem.get(item.id)?.map(({ client_id }) => client_id)).size,
    website_route_store: `${siteOf(context)}/store/${type}/${item.id}`,
  }));
}

/** The client's purchases of an item, except deleted ones. `sold_on` is "yyyy-MM-dd HH:mm:ss". */
export const purchasesOf = (
  context: Context,
  clientId: string | null,
  type: string,
  itemId: string,
): (Stored<Held> & { readonly sold_on: string })[] =>
  holdings(context, type)
    .where(
      (holding) => holding.client_id === clientId && holding[`${type}_id`] === itemId && !holding.deleted,
    )
    .map((holding) => ({ ...holding, sold_on: holding.created ?? holding.assigned ?? '' }));

/**
 * Sells an item to the requested client. If somebody else has just sold it to them, the reply says who, and
 * the app has to confirm with `is_again`. Sales in `held_seen` are ignored, as the seller has seen them. With
 * a `sale_key`, repeated requests sell only once. Replies with the id of what was sold, for a payment at the sale.
 */
export const sellOnce =
  (type: string, sell: (request: Fields, context: Context, sale: Sale) => { readonly id: string }): Handler =>
  (request, context) => {
    const client = clientFor(context, request['client_id']);
    const client_id = accountOf(context, client.id);
    const name = fullName(client);
    const sent = omit(request, 'held_seen', 'is_again');
    const isChanged = justSold(`You've already sold this to ${name}, without your latest changes`);
    return once(context, request['sale_key'], sent, isChanged, () => {
      const isJustSold = justMadeTest(context, request, request['held_seen']);
      const latest = purchasesOf(context, client_id, type, text(request[`${type}_id`])).find(
        ({ id, sold_on, sold_by }) => isJustSold(id, sold_on, sold_by),
      );
      if (latest) throw justSold(saleText(context, latest, name));
      const { id } = sell(request, context, { client_id, sold_by: context.trainerId });
      return { success: true, sold_id: id };
    });
  };

/** "Ella Roberts has just sold this to Ana Lima" */
function saleText(context: Context, { sold_by }: Sale, client: string): string {
  if (!sold_by) return `${client} has just bought this`;
  const seller = context.trainers.find(sold_by) ?? context.accounts.owner(context.business.id);
  return `${trainerName(seller)} has just sold this to ${client}`;
}

const justSold = (just_sold: string) => refuse(`${just_sold}.`, { just_sold });
