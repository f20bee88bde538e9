/*
 * Lists the items of one type in the category that is currently open, and leads from there to an
 * item's details or back. Items, categories and the current category id are all kept in shared
 * services and state, so the rows are computed and follow any change to them. Subclasses supply
 * the type and put the chosen item into its slot, which the details page reads.
 */
import { Directive, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { PagedList } from '@core/data/paged-list';
import { BasePage } from '@core/page/base-page';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { StateService } from '@core/state/state.service';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { ServiceCateService, type ServiceType } from '@app/catalogue/service-cate.service';
import { storeState } from '../shop.state';
import { categoryOf } from '../store-data';
import type { StoreItemModel } from '../store-item.model';
import { storeList } from '../store-list';
import { StoreService } from '../store.service';

addIcons({ informationCircleOutline });

export const STORE_LIST = [
  HelpTipDirective,
  IonIcon,
  ListFrameComponent,
  PageHeaderComponent,
  PlainDirective,
  PricePipe,
];

/** Base of the lists of packages, memberships and products in one category of the store. */
@Directive()
export abstract class StoreListPage<T extends StoreItemModel> extends BasePage {
  readonly #categories = inject(ServiceCateService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  readonly #store = inject(StoreService);

  protected abstract readonly type: ServiceType;
  /** Sets the item for the details page. */
  protected abstract choose(item: T): void;

  readonly #rows = computed(() => {
    const { categories, currentCategoryId } = this.#section();
    // The category is derived with the loaded categories, so rows can move when these change, even
    // if the items stay the same.
    const isHere = (item: StoreItemModel) =>
      item.type === this.type && categoryOf(item, categories.items()) === currentCategoryId();
    // The filter on `type` is what makes the cast to the subclass's model hold.
    return this.#store.items().filter(isHere) as readonly StoreItemModel[] as readonly T[];
  });
  /**
   * The rows are passed as a function, so they are read on use, after the subclass has set `type`.
   */
  protected readonly list = storeList(() => this.#rows());
  readonly #categoryList = new PagedList({
    slice: () => this.#section().categories,
    load: () => this.#categories.getAll(this.type),
  });

  async ngOnEnter(): Promise<void> {
    // Without a current category no item could match, so the page leaves instead of showing an
    // empty list.
    if (this.#section().currentCategoryId()) await this.list.enter();
    else this.#navParams.backRouter();
  }

  protected readonly refresh = async (): Promise<void> => {
    // Both must be done before the check below, which needs the new categories.
    await Promise.all([this.list.refresh(), this.#categoryList.refresh()]);
    const { categories, currentCategoryId } = this.#section();
    // If the open category is gone after the refresh, the page moves to the "other" category
    // instead of filtering by an id that no longer exists.
    if (!categories.items().some(({ id }) => id === currentCategoryId()))
      currentCategoryId.set(ServiceConstants.OTHER_CATEGORY_ID);
  };

  protected readonly back = (): void => {
    const categories = this.#section().categories.items();
    // True for an item of this type that has a category of its own. If there is none, the
    // categories page has no real choice to offer, and going back skips it.
    const hasCategory = (item: StoreItemModel) =>
      item.type === this.type && categoryOf(item, categories) !== ServiceConstants.OTHER_CATEGORY_ID;
    if (!this.#store.items().some(hasCategory)) {
      this.#store.onBackRoute();
      return;
    }
    // The spread keeps the other navigation parameters, and `type` tells the categories page which
    // type to show.
    this.#navParams.state = { ...this.#navParams.state, type: this.type };
    void this.#nav.navigateBack('/stores-categories');
  };

  protected open(item: T): void {
    // The slot must be filled before navigating, as the details page returns to the store's start
    // page when it finds the slot empty.
    this.choose(item);
    void this.#nav.navigateForward(`/stores-${this.type}-details`);
  }

  protected get store() {
    return this.#state.of(storeState);
  }

  /**
   * The part of the store state for this type, with its categories and the id of the open one.
   */
  #section() {
    return this.#state.of(storeState)[this.type];
  }
}
