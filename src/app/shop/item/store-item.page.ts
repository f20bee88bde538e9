/*
 * Shows one store item, takes the client's choices and discount code, and buys the item. The item
 * lives in a slot of the store state that is picked by `type`, and changes go through `#show`,
 * which writes both the slot and the store's list. A purchase runs in a fixed order: accepted
 * terms, a reload that must match what the client saw, the start date, the payment method, and
 * then the buying service. A step that fails ends the purchase with a message, and closing the
 * choice of method ends it silently.
 */
import { Directive, type WritableSignal, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkCircle } from 'ionicons/icons';
import { produce } from 'immer';
import { lastValueFrom } from 'rxjs';
import { TcDisplayPlace } from '@core/constants/settings.constants';
import { OneRecord } from '@core/data/one-record';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { BasePage } from '@core/page/base-page';
import { BusinessService } from '@core/people/business.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PricePipe } from '@core/pipes/price.pipe';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { FORM } from '@core/ui/form';
import { MoreTextComponent } from '@core/ui/more-text/more-text.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { TcControl } from '@core/ui/terms/tc-control.component';
import { NavService } from '@core/utilities/nav.service';
import type { ServiceType } from '@app/catalogue/service-cate.service';
import { paypalFor } from '../buy/buy-flow';
import { StoreBuyMethod } from '../buy/store-buy-method.component';
import { StoreBuyService } from '../buy/store-buy.service';
import { paymentMethodLabel } from '../client-finances.model';
import { ClientFinancesService } from '../client-finances.service';
import { storeState } from '../shop.state';
import { type StoreItem, withDiscount } from '../store-item.model';
import { isUnchanged } from '../store-offer';
import { StoreService } from '../store.service';

addIcons({ checkmarkCircle });

/**
 * Shared by the subclasses, which all use the same template file and so need the same imports.
 */
export const STORE_ITEM = [
  AvatarRandomComponent,
  DateTimePipe,
  FORM,
  IonContent,
  IonIcon,
  MoreTextComponent,
  PageHeaderComponent,
  PricePipe,
  RetryComponent,
  SaveFooterComponent,
  TcControl,
];

/**
 * `slot` names the signal in the store state that holds the chosen item. `as const` keeps the
 * names as literal types, so that they can index that state.
 */
const KINDS = {
  product: { title: 'Product', slot: 'currentProduct', terms: TcDisplayPlace.PURCHASING_PRODUCT },
  package: { title: 'Package', slot: 'currentPackage', terms: TcDisplayPlace.PURCHASING_PACKAGE },
  membership: { title: 'Membership', slot: 'currentMembership', terms: TcDisplayPlace.PURCHASING_MEMBERSHIP },
} as const;

const GONE = 'This is no longer for sale.';
const CHANGED = 'This has changed since you opened it. Please check it again before you buy.';
const WRONG_CODE = 'Invalid code, please try again or contact your trainer';

/** Base of the pages on which clients see an item of the store and buy it. */
@Directive()
export abstract class StoreItemPage extends BasePage {
  readonly #business = inject(BusinessService);
  readonly #buying = inject(StoreBuyService);
  readonly #finances = inject(ClientFinancesService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);
  readonly #store = inject(StoreService);
  readonly #users = inject(UserService);
  protected readonly toast = inject(ToastService);

  protected abstract readonly type: ServiceType;

  /**
   * Computed lazily because `type` is a field of the subclass, which is set after the fields of
   * this base class. Reading it directly in an initializer here would give undefined.
   */
  protected readonly kind = computed(() => KINDS[this.type]);
  protected readonly item = computed(() => this.#slot()());
  protected readonly errors = signal<'promoCode' | 'startDate' | null>(null);
  protected readonly isAccepted = signal(false);
  /**
   * The refresh must finish before the state is read, or the record would hold the settings from
   * before it.
   */
  protected readonly settings = new OneRecord('terms', async () => {
    await this.#users.refreshClientSettings();
    return this.#state.globalState.clientSettings();
  });
  protected readonly isStartFixed = computed(() =>
    Boolean(this.#state.of(storeState).setting().membership_enforce_start_date),
  );

  /** The amount to pay now: the whole term if the client pays a membership upfront. */
  protected readonly cost = computed(() => {
    // With a `total` of 50 and a `totalFullCost` of 600, a membership bought once-off costs 600
    // now, and any other item costs 50. Without an item the amount is 0.
    const item = this.item();
    const isUpfront = item?.type === 'membership' && item.membership_once_off_purchase;
    return isUpfront
      ? { amount: item.totalFullCost, discount: item.discountFullCost }
      : { amount: item?.total ?? 0, discount: item?.discountPrice };
  });
  readonly #paypal = computed(() => {
    const item = this.item();
    const isOneOffByPaypal = Boolean(this.#state.globalState.clientSettings().clientpay_onceoff_allowed);
    // Without an item there is nothing to pay for, so Paypal is not offered.
    return item ? paypalFor(item, this.#buying.payer, isOneOffByPaypal) : 'no';
  });
  protected readonly button = computed(() => {
    // Checked first, so an item that can only be paid by Paypal keeps this label even with a full
    // discount.
    if (this.#paypal() === 'only') return 'Buy with Paypal';
    return this.item()?.isFullDiscount ? 'Buy with 100% discount' : 'Buy';
  });

  async ngOnEnter(): Promise<void> {
    this.errors.set(null);
    // The item comes from the state and not from the URL. If the slot is empty there is nothing to
    // show, so the store's start page takes this page's place in the history.
    if (this.item()) await this.settings.load();
    else await this.#nav.navigateRoot('/tabs/stores', { replaceUrl: true });
  }

  protected readonly back = (): Promise<boolean> => this.#nav.navigateBack(`/stores-${this.type}-list`);

  protected change(choice: object): void {
    const item = this.item();
    // Immer copies the item, so the object already in the state is not modified and the signal
    // sees a new one. `void` makes the recipe return nothing, which tells Immer to use the draft.
    if (item) this.#show(produce(item, (draft) => void Object.assign(draft, choice)));
  }

  protected async applyDiscount(): Promise<void> {
    const item = this.item();
    // A code of spaces becomes an empty string and is refused below like a missing one.
    const code = item?.promoCode?.trim();
    this.errors.set(null);
    if (!item || !code) {
      this.#refuse('promoCode', 'Enter the discount code');
      return;
    }
    const answer = await this.#loader.duringVisit(() => this.#store.findDiscount(item, code));
    // No answer counts as a wrong code, and the item on show then stays as it was.
    if (answer) this.#show(withDiscount(item, code, answer));
    else this.#refuse('promoCode', WRONG_CODE);
  }

  /**
   * An arrow property, so that it keeps `this` when it is passed on as a callback.
   */
  protected readonly buy = async (): Promise<void> => {
    this.errors.set(null);
    if (!this.isAccepted()) {
      this.toast.danger('Please read and accept the Terms & Conditions!');
      return;
    }
    // Everything from here on uses the reloaded item, so the date check and the purchase see the
    // store's current data.
    const item = await this.#loadUnchanged();
    // When the reload gave null, a message has already been shown. `error` is then null too, and
    // the method ends below without a second message.
    const error = item && this.startDateError(item);
    if (error) this.#refuse('startDate', error);
    if (!item || error) return;
    const method = await this.#chooseMethod();
    // A dismissed choice gives no method and stops here. Only the result `refused` leads to a
    // reload, as the item may no longer be what the client saw.
    if (method && (await this.#buying.onBuy(item, method === 'paypal')) === 'refused')
      // The loader keeps the client from changing their choices, which the reply would undo.
      await this.#loader.during(() => this.#renew());
  };

  /** Returns an error message if the start date is invalid, or "". */
  protected readonly startDateError: (item: StoreItem) => string = () => '';

  /** Reloads the item and returns it if nothing has changed. Otherwise shows the new version and returns null. */
  async #loadUnchanged(): Promise<StoreItem | null> {
    // Must be read before `#renew`, which overwrites the slot. Read afterwards, it would be the
    // new item compared with itself, and no change would be found.
    const seen = this.item();
    const fresh = await this.#loader.duringVisit(() => this.#renew());
    if (!seen || !fresh) {
      this.toast.danger(GONE);
      return null;
    }
    // The client entered a code, but the reloaded item has no discount, so the code no longer
    // applies. An item with a price of 0 skips this check. It comes before the general comparison
    // so that the client gets the message about the code.
    if (seen.promoCode?.trim() && seen.price && fresh.discount === undefined) {
      this.#refuse('promoCode', WRONG_CODE);
      return null;
    }
    // The new object is returned even though it equals the old one, as it is the one now in the
    // slot.
    if (isUnchanged(fresh, seen)) return fresh;
    this.toast.danger(CHANGED);
    return null;
  }

  /**
   * Replaces the item on show with the store's current version, or returns null if there is none.
   * Both requests must succeed: if either rejects, the slot is left alone and the caller gets the
   * error.
   */
  async #renew(): Promise<StoreItem | null> {
    const item = this.item();
    if (!item) return null;
    // The user record contains the business's current payment gateway.
    const [fresh] = await Promise.all([this.#store.renew(item), this.#users.refreshUserLogined()]);
    // A missing item suggests that the whole list is out of date, so the list is marked for
    // reloading. The slot keeps the old item, and the page stays filled while the message is
    // shown.
    if (fresh) this.#show(fresh);
    else this.#state.markStale(this.#state.of(storeState).items);
    return fresh;
  }

  async #chooseMethod(): Promise<'method' | 'paypal' | undefined> {
    const paypal = this.#paypal();
    // The client is asked only for `choice`. `only` gives `paypal`, and `no` gives `method`,
    // without a dialog or a request for the stored methods.
    if (paypal !== 'choice') return paypal === 'only' ? 'paypal' : 'method';
    const stored = await this.#loader.duringVisit(() => lastValueFrom(this.#finances.getPaymentMethods()));
    const method = paymentMethodLabel(stored, this.#business.getMethodTypeByUser());
    // Resolves to undefined if the dialog closes without a choice, which `buy` takes as a
    // cancellation.
    return this.#modal.openModal(StoreBuyMethod, { method }, 'modal-popup');
  }

  #refuse(field: 'promoCode' | 'startDate', text: string): void {
    // Marks the field as well as showing the message. The mark stays until the next `buy`,
    // `applyDiscount` or page entry resets it.
    this.errors.set(field);
    this.toast.danger(text);
  }

  #slot(): WritableSignal<StoreItem | null> {
    // The cast gives the slots one common type, so the code here can write to whichever one `kind`
    // selects.
    return this.#state.of(storeState)[this.kind().slot] as WritableSignal<StoreItem | null>;
  }

  /** Updates the item in the list too, so that the client's choices are still there when they open it again. */
  #show(item: StoreItem): void {
    this.#slot().set(item);
    // Both parts are compared because ids may repeat between types: package 7 must not replace
    // product 7.
    const isSame = ({ type, id }: Pick<StoreItem, 'type' | 'id'>) => type === item.type && id === item.id;
    this.#state
      .of(storeState)
      .items.items.update((items) => items.map((other) => (isSame(other) ? item : other)));
  }
}
