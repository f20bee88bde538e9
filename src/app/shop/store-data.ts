import { ServiceConstants } from '@core/constants/catalogue.constants';
import { toBoolean } from '@core/records/base-model-helpers';
import { now } from '@core/records/clock';
import { DAY_PATTERN, format, toDay } from '@core/records/days';
import { addDays } from '@core/records/plain-days';
import type { StoreVisit } from '@app/bookings/bookings.state';
import type { ServiceCategory } from '@app/catalogue/catalogue.state';
import type { ServiceType } from '@app/catalogue/service-cate.service';
import { lastDayOf } from './buy/purchase';
import type { StoreSettings } from './shop.state';
import {
  type StoreItemModel,
  StoreMembershipModel,
  StorePackageModel,
  StoreProductModel,
} from './store-item.model';

const { OTHER_CATEGORY_ID } = ServiceConstants;

interface StoreReply {
  readonly no_store_available?: unknown;
  readonly clientpay_is_empty?: unknown;
  readonly membership_enforce_start_date?: string;
  readonly restricts?: {
    readonly client_has_pay_method_connected?: unknown;
    readonly paypal_enabled?: unknown;
    readonly store_items?: readonly string[];
    readonly store_no_memberships_allowed?: unknown;
  };
  /** Keyed by position. */
  readonly store_items_types_order?: Readonly<Record<string, string>>;
  readonly products?: readonly object[];
  readonly packages?: readonly object[];
  readonly memberships?: readonly object[];
}

type Credits = Partial<Pick<StorePackageModel, 'count_sessions' | 'count_classes'>>;

const DEFAULT_ORDER = { 1: 'packages', 2: 'products', 3: 'memberships' };

/**
 * Reads the store's settings and items. Memberships start tomorrow, or today if the client needs one for a booking. If they
 * would end before the booking, they start on its day.
 */
export function readStore(
  reply: StoreReply,
  visit: StoreVisit | null = null,
): {
  readonly setting: StoreSettings;
  readonly items: readonly StoreItemModel[];
} {
  const { restricts = {}, products = [], packages = [], memberships = [] } = reply;
  const membership_enforce_start_date = format(DAY_PATTERN, reply.membership_enforce_start_date);
  const startDate = membership_enforce_start_date || addDays(toDay(now()), visit ? 0 : 1);
  const day = dayOf(visit);
  const readMembership = (item: object) => {
    const membership = new StoreMembershipModel({ ...item, startDate });
    return membership_enforce_start_date || !day || isValidOn(day, membership)
      ? membership
      : new StoreMembershipModel({ ...item, startDate: day });
  };
  return {
    setting: {
      noStoreAvailable: toBoolean(reply.no_store_available),
      types: typesFrom(reply),
      clientpay_is_empty: toBoolean(reply.clientpay_is_empty),
      client_has_pay_method_connected: toBoolean(restricts.client_has_pay_method_connected),
      paypal_enabled: toBoolean(restricts.paypal_enabled),
      membership_enforce_start_date,
    },
    items: [
      ...products.map((item) => new StoreProductModel(item)),
      ...packages.map((item) => new StorePackageModel(item)),
      ...memberships.map(readMembership),
    ],
  };
}

function typesFrom({ restricts = {}, store_items_types_order: order }: StoreReply): readonly ServiceType[] {
  const { store_items: allowed, store_no_memberships_allowed } = restricts;
  return Object.values(order ?? DEFAULT_ORDER)
    .map((section) => section.slice(0, -1) as ServiceType)
    .filter((type) => Array.isArray(allowed) && allowed.includes(type))
    .filter((type) => type !== 'membership' || !toBoolean(store_no_memberships_allowed));
}

/** The day of the booking that the client came from, or "". */
const dayOf = (visit: StoreVisit | null): string => visit?.date?.slice(0, 10) ?? '';

/** Packages are no longer valid on their expiry date. */
function isValidOn(day: string, item: StoreItemModel): boolean {
  if (item instanceof StoreMembershipModel)
    return (item.startDate ?? '') <= day && day <= (lastDayOf(item) ?? day);
  const end = item instanceof StorePackageModel && format(DAY_PATTERN, item.expiry_date, 'd MMMM, yyyy');
  return !end || day < end;
}

/** Returns the items that can pay for the client's booking, or all items if there is none. */
export function itemsForBooking(
  visit: StoreVisit | null,
  items: readonly StoreItemModel[],
): readonly StoreItemModel[] {
  if (!visit) return items;
  const day = dayOf(visit);
  const { isOnlyPackageMembershipBooking, allowPackageIds = [], allowMembershipIds = [] } = visit;
  const allowed = { product: [], package: allowPackageIds, membership: allowMembershipIds };
  // Session credits can't pay for classes, or class credits for sessions.
  const hasWrongCredits = ({ count_sessions, count_classes }: StoreItemModel & Credits) =>
    visit.bookingType === 'session_booking'
      ? count_classes && !count_sessions
      : count_sessions && !count_classes;
  return items.filter(
    (item) =>
      item.type !== 'product' &&
      !hasWrongCredits(item) &&
      (!day || isValidOn(day, item)) &&
      (!isOnlyPackageMembershipBooking ||
        allowed[item.type].some((other) => String(other) === String(item.id))),
  );
}

/** The id of an item's category, or `OTHER_CATEGORY_ID` if the item has none or if the category hasn't been loaded yet. */
export const categoryOf = (
  { service_category_id }: Pick<StoreItemModel, 'service_category_id'>,
  categories: readonly ServiceCategory[],
): string => categories.find(({ id }) => String(id) === String(service_category_id))?.id ?? OTHER_CATEGORY_ID;
