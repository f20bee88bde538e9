import { Injectable, computed, inject } from '@angular/core';
import { type Observable, lastValueFrom, map } from 'rxjs';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import type { Reply } from '@core/data/reply';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import type { StoreVisit } from '@app/bookings/bookings.state';
import type { ServiceType } from '@app/catalogue/service-cate.service';
import { type StoreSettings, storeState } from './shop.state';
import { itemsForBooking, readStore } from './store-data';
import { type Consent, toPurchase } from './buy/purchase';
import { type PromoAnswer, type StoreItem, StoreItemModel, withDiscount } from './store-item.model';
import { withChoices } from './store-offer';

const MENU = '/tabs/stores';
const BOOKING_MENU = '/stores-booking-menu';

/** The page to return to, by type of booking. */
const BOOKINGS = new Map([
  ['class_booking', '/event-class-booking'],
  ['multi_class_booking', '/event-classes-booking'],
  ['session_booking', '/booking-session'],
]);

/** Loads the store and navigates within it. The state shared by its pages is in `storeState`. */
@Injectable({ providedIn: 'root' })
export class StoreService extends BaseDataService {
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);

  /** The items offered to this client. During a booking, only those that can pay for it. */
  readonly items = computed(() => itemsForBooking(this.#store.visit(), this.#store.items.items()));
  /** The item types for sale with their number of items, in the business's order. */
  readonly sections = computed(() => {
    const { types = [], noStoreAvailable } = this.#store.setting();
    if (noStoreAvailable || this.isSubClient()) return [];
    return types
      .filter((type) => type !== 'product' || !this.#store.visit())
      .map((type) => ({ type, count: this.items().filter((item) => item.type === type).length }));
  });
  /** Only the master account of a family can buy. */
  readonly isSubClient = computed(() => Boolean(this.state.globalState.user().parent_family_account_id));

  get #store() {
    return this.state.of(storeState);
  }

  get storeSettings(): StoreSettings {
    return this.#store.setting();
  }

  /** Loads the store. Updates its settings, but only returns the items. */
  getClientData(): Observable<readonly StoreItemModel[]> {
    return this.hapiGet(StoreItemModel.GET_DATA_REQUEST).pipe(
      map((reply) => {
        const { setting, items } = readStore(payloadOf(reply), this.#store.visit());
        this.#store.setting.set(setting);
        return items;
      }),
    );
  }

  /** Replies with a `PromoAnswer`, or with `fail`. */
  checkPromoCode({ type, id }: StoreItemModel, promocode: string): Observable<Reply> {
    return this.#ask(StoreItemModel.CHECK_PROMOCODE_REQUEST, { mode: type, item_id: id, promocode });
  }

  /**
   * Replies with `has_duplicate` if the client already has this item, with the time they last got it in `latest`,
   * with the day on which a membership `ends`, or null if it continues, and with `retry_on` if its declined payment will be
   * tried again on that day.
   */
  checkDuplicateItem({ type, id }: StoreItemModel): Observable<Reply> {
    return this.#ask(StoreItemModel.CHECK_DUPLICATE_ITEM_REQUEST, { mode: type, item_id: id });
  }

  /**
   * Loads the latest version of an item and applies the client's choices. Returns null if it is no longer for sale. Invalid
   * discount codes are ignored.
   */
  async renew(item: StoreItem): Promise<StoreItem | null> {
    const code = item.price ? item.promoCode?.trim() : '';
    const [items, answer] = await Promise.all([
      lastValueFrom(this.getClientData()),
      code ? this.findDiscount(item, code) : null,
    ]);
    const found = items.find(({ type, id }) => type === item.type && id === item.id) as StoreItem | undefined;
    if (!found || !this.storeSettings.types?.includes(item.type)) return null;
    const fresh = withChoices(found, item, this.storeSettings);
    return answer && code ? withDiscount(fresh, code, answer) : fresh;
  }

  /** Returns null if the discount code is invalid. */
  async findDiscount(item: StoreItemModel, code: string): Promise<PromoAnswer | null> {
    const reply = await lastValueFrom(this.checkPromoCode(item, code));
    const answer = payloadOf<PromoAnswer & { readonly fail?: unknown }>(reply);
    return answer.success && !answer.fail ? answer : null;
  }

  buyItem(item: StoreItem, consent: Consent): Observable<Reply> {
    return this.hapiSet(StoreItemModel.BUY_ITEM_REQUEST, toPurchase(item, consent));
  }

  #ask(code: string, get_params: object): Observable<Reply> {
    return this.hapiGet(code, { get_params });
  }

  /** Opens the categories of an item type, or the list of items if there are none. */
  getStoreCategories(type: ServiceType): void {
    this.#navParams.state = { bookingType: this.#store.visit()?.bookingType, type };
    const hasCategories = this.items().some((item) => item.type === type && item.service_category_id);
    if (hasCategories) void this.#nav.navigateForward('/stores-categories');
    else this.openCategory(type, ServiceConstants.OTHER_CATEGORY_ID);
  }

  /** Use `replaceUrl` if the app skips the current page, so that "Back" skips it too. */
  openCategory(type: ServiceType, id: string, replaceUrl = false): void {
    this.#store[type].currentCategoryId.set(id);
    void this.#nav.navigateForward(`/stores-${type}-list`, { replaceUrl });
  }

  /** Call this when the client comes from a booking. */
  enterFromBooking(visit: StoreVisit): void {
    this.#store.visit.set(visit);
    this.state.markStale(this.#store.items);
  }

  /** Goes back to the menu of the store, or with `isToBooking` to the client's booking. */
  onBackRoute(isToBooking = false): void {
    const visit = this.#store.visit();
    if (!visit) void this.#nav.navigateBack(MENU);
    else if (isToBooking) this.#backToBooking(visit);
    else void this.#nav.navigateBack(BOOKING_MENU);
  }

  /** Goes back to the client's booking after a purchase, or else to their purchases. */
  onBackRouteAfterBuy(type: ServiceType): void {
    this.markPurchase();
    const visit = this.#store.visit();
    if (visit) {
      this.#backToBooking(visit);
      return;
    }
    this.#navParams.state = { type };
    void this.#nav.navigateRoot('/client-finances-my-purchases');
  }

  /** Reloads everything that a purchase may have changed. */
  markPurchase(): void {
    this.state.markStale(this.#store.items);
    this.state.markMoneyChanged();
  }

  /** Ends a visit that began at a booking, and reloads the items that the booking had hidden. */
  endVisit(): void {
    if (!this.#store.visit()) return;
    this.#store.visit.set(null);
    this.state.markStale(this.#store.items);
  }

  #backToBooking({ bookingType }: StoreVisit): void {
    this.endVisit();
    this.#navParams.state = { bookingType };
    void this.#nav.navigateBack(BOOKINGS.get(bookingType) ?? '/tabs/bookings/my-booking');
  }
}
