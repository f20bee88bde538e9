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
import { offeredTo, readStore } from './store-data';
import { type Yes, toPurchase } from './buy/purchase';
import { type PromoAnswer, type StoreItem, StoreItemModel, withDiscount } from './store-item.model';
import { withChoices } from './store-offer';

const MENU = '/tabs/stores';
const BOOKING_MENU = '/stores-booking-menu';

/** Where each kind of booking goes on. */
const BOOKINGS = new Map([
  ['class_booking', '/event-class-booking'],
  ['multi_class_booking', '/event-classes-booking'],
  ['session_booking', '/booking-session'],
]);

/** The store: what it has, and the ways into it and out of it. What its pages share is in `storeState`. */
@Injectable({ providedIn: 'root' })
export class StoreService extends BaseDataService {
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);

  /** What is offered here and now: to a booking only what it can be paid with. */
  readonly items = computed(() => offeredTo(this.#store.visit(), this.#store.items.items()));
  /** The kinds that are for sale here, in the business's order. */
  readonly sections = computed(() => {
    const { types = [], noStoreAvailable } = this.#store.setting();
    if (noStoreAvailable || this.isSubClient()) return [];
    return types
      .filter((type) => type !== 'product' || !this.#store.visit())
      .map((type) => ({ type, count: this.items().filter((item) => item.type === type).length }));
  });
  /** In a family only the main account buys. */
  readonly isSubClient = computed(() => Boolean(this.state.globalState.user().parent_family_account_id));

  get #store() {
    return this.state.of(storeState);
  }

  get storeSettings(): StoreSettings {
    return this.#store.setting();
  }

  /** Reads the store. The settings are then in place, the items are for `storeList`, or to be compared with. */
  getClientData(): Observable<readonly StoreItemModel[]> {
    return this.hapiGet(StoreItemModel.GET_DATA_REQUEST).pipe(
      map((reply) => {
        const { setting, items } = readStore(payloadOf(reply), Boolean(this.#store.visit()));
        this.#store.setting.set(setting);
        return items;
      }),
    );
  }

  /** Answers with a `PromoAnswer`, or with `fail`. */
  checkPromoCode({ type, id }: StoreItemModel, promocode: string): Observable<Reply> {
    return this.#ask(StoreItemModel.CHECK_PROMOCODE_REQUEST, { mode: type, item_id: id, promocode });
  }

  /** Answers with `has_duplicate` when the client has this already, and by `latest` since when. */
  checkDuplicateItem({ type, id }: StoreItemModel): Observable<Reply> {
    return this.#ask(StoreItemModel.CHECK_DUPLICATE_ITEM_REQUEST, { mode: type, item_id: id });
  }

  /**
   * What a client is about to buy as it is now, with all that they have chosen; nothing when it is no longer for sale. A code
   * that isn't right takes nothing off.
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

  /** What a promo code takes off; nothing when it isn't right. */
  async findDiscount(item: StoreItemModel, code: string): Promise<PromoAnswer | null> {
    const reply = await lastValueFrom(this.checkPromoCode(item, code));
    const answer = payloadOf<PromoAnswer & { readonly fail?: unknown }>(reply);
    return answer.success && !answer.fail ? answer : null;
  }

  buyItem(item: StoreItem, yes: Yes): Observable<Reply> {
    return this.hapiSet(StoreItemModel.BUY_ITEM_REQUEST, toPurchase(item, yes));
  }

  #ask(code: string, get_params: object): Observable<Reply> {
    return this.hapiGet(code, { get_params });
  }

  /** Opens a section of the store, its categories first when there are any. */
  getStoreCategories(type: ServiceType): void {
    this.#navParams.state = { bookingType: this.#store.visit()?.bookingType, type };
    const hasCategories = this.items().some((item) => item.type === type && item.service_category_id);
    if (hasCategories) void this.#nav.navigateForward('/stores-categories');
    else this.openCategory(type, ServiceConstants.OTHER_CATEGORY_ID);
  }

  /** With `replaceUrl` the way back leads past the page that was left by itself. */
  openCategory(type: ServiceType, id: string, replaceUrl = false): void {
    this.#store[type].currentCategoryId.set(id);
    void this.#nav.navigateForward(`/stores-${type}-list`, { replaceUrl });
  }

  /** A client comes from a booking, to which the store leads back. */
  enterFromBooking(visit: StoreVisit): void {
    this.#store.visit.set(visit);
    this.state.markStale(this.#store.items);
  }

  /** Leaves a section for the menu, or the booking's store for the booking. */
  onBackRoute(isToBooking = false): void {
    const visit = this.#store.visit();
    if (!visit) void this.#nav.navigateBack(MENU);
    else if (isToBooking) this.#backToBooking(visit);
    else void this.#nav.navigateBack(BOOKING_MENU);
  }

  /** After something was bought: back to the booking that it is for, or to all that the client has bought. */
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

  /** What was bought, or may have been, shows wherever the client goes next. */
  markPurchase(): void {
    this.state.markStale(this.#store.items);
    this.state.markMoneyChanged();
  }

  /** What was offered to the booking isn't what the store has for others. */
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
