/*
 * Shows the items of one category and lets the user search, reorder, edit or sell them. The `type`
 * input selects the slice of servicesState, the requests, the routes and the words, so the same
 * code serves all types. `enter` must run on each visit: it takes over the client and starts the
 * list, whose items are arranged by #inCategory. A refresh or a saved order goes through #reload,
 * which also updates the categories and makes sure that the current one still exists. Data for the
 * next page is put into the state of NavParamsService just before navigating.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, TemplateRef, computed, contentChild, inject, input, signal } from '@angular/core';
import type { ReorderEndCustomEvent } from '@ionic/angular';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { addIcons } from 'ionicons';
import { chevronForward, createOutline, reorderTwoOutline } from 'ionicons/icons';
import type { Observable } from 'rxjs';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { type ListSlice, PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { moveItem } from '@core/records/move-item';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { servicesState } from '../catalogue.state';
import { CatalogueService, KIND_TITLES } from '../catalogue.service';
import { ManageCategories } from '../category-manager/manage-categories.component';
import { ServiceCateService, type ServiceType } from '../service-cate.service';

addIcons({ chevronForward, createOutline, reorderTwoOutline });

/** The fields that the list needs of a product, package or membership. */
interface CatalogueItem {
  readonly id?: string;
  readonly name?: string;
  readonly photo?: string;
  readonly service_category_id?: string;
  readonly allow_purchase: boolean;
  readonly active_clients: number;
  readonly order?: number;
}

/**
 * The list of one category of products, packages or memberships. The business searches, sorts and edits here.
 * If opened for a client, a tap sells the item to them. Pages pass a template with the price, and optionally
 * `#facts` with further details.
 */
@Component({
  selector: 'app-catalogue-list',
  imports: [
    IonIcon,
    IonReorder,
    IonReorderGroup,
    ListFrameComponent,
    NgTemplateOutlet,
    PageHeaderComponent,
    PlainDirective,
    SearchBarComponent,
  ],
  templateUrl: './catalogue-list.component.html',
  styleUrl: './catalogue-list.component.css',
})
export class CatalogueListComponent {
  readonly #state = inject(StateService);
  readonly #navParams = inject(NavParamsService);
  readonly #nav = inject(NavService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);
  readonly #catalogue = inject(CatalogueService);
  readonly #categories = inject(ServiceCateService);

  readonly type = input.required<ServiceType>();
  protected readonly words = computed(() =>
    this.type() === 'product'
      ? { online: 'Online purchasing', clients: 'Active clients' }
      : { online: 'Online Purchasing', clients: 'Active Clients' },
  );
  /** Shown if the list is empty. */
  readonly notice = input('');

  /** Trainers who can only sell can't edit the catalogue. */
  protected readonly mayManage = inject(BusinessService).trainerAllowed(TrainerConstants.SERVICES_PERMISSION);
  /**
   * Matches the first template in the content, so pages must place the price before `#facts`.
   */
  protected readonly price = contentChild.required(TemplateRef);
  protected readonly facts = contentChild<TemplateRef<unknown>>('facts');
  protected readonly slice = computed(() => this.#state.of(servicesState)[this.type()]);
  protected readonly kind = computed(() => KIND_TITLES[this.type()]);
  protected readonly hasCategories = computed(() => this.slice().categories().length > 0);
  /** Set if an item is being sold to this client. */
  protected readonly client = signal<ClientModel | undefined>(undefined);

  /** The new order, shown while it is being saved. */
  readonly #newOrder = signal<ReadonlyMap<string | undefined, number>>(new Map());
  /**
   * The options are functions because `type` is a required input, and reading it while the fields
   * are initialised would throw. The casts narrow the different models to the fields of
   * CatalogueItem; nothing checks them at runtime.
   */
  protected readonly list = new PagedList<CatalogueItem>({
    slice: () => this.slice() as ListSlice<CatalogueItem>,
    load: () => this.#catalogue.getAll(this.type()) as Observable<readonly CatalogueItem[]>,
    arrange: (items) => this.#inCategory(items),
    textOf: ({ name }) => name,
  });
  /**
   * Works on the same `categories` signal that hasCategories and #reload read.
   */
  readonly #categoryList = new PagedList({
    slice: () => this.slice().categoryList,
    load: () => this.#categories.getAll(this.type()),
  });
  protected readonly refresh = (): Promise<unknown> => this.#reload(this.list.refresh());
  protected readonly back = (): void => this.#goBack();

  /** Call this each time the page is opened. */
  async enter(): Promise<void> {
    // A category must have been chosen before the page opens. Without one no item would match, so
    // this stops before the list loads.
    if (!this.slice().currentCategoryId()) {
      this.#navParams.backRouter();
      return;
    }
    // Also set if there is no client, so that one from an earlier visit doesn't stay.
    this.client.set(this.#navParams.state?.['client'] as ClientModel | undefined);
    this.list.text.set('');
    await this.list.enter();
  }

  protected choose(item: CatalogueItem): void {
    // Without a client, a tap does nothing here. With one, the editor receives both the item and
    // the client.
    if (this.client()) this.edit(item);
  }

  /** Opens the editor, with a new record if there is no item. */
  protected edit(item?: CatalogueItem): void {
    const isNew = this.list.rows().length === 0;
    // The key of the item is the type itself: a product is passed as `product` to
    // /services-product.
    this.#navParams.state = { [this.type()]: item, client: this.client(), isNew };
    void this.#nav.navigateForward(`/services-${this.type()}`);
  }

  /** Packages and memberships have a page for their clients even if there are none. */
  protected opensClients({ active_clients }: CatalogueItem): boolean {
    return this.type() !== 'product' || active_clients > 0;
  }

  protected openClients(item: CatalogueItem): void {
    this.#navParams.state = { [this.type()]: item };
    void this.#nav.navigateForward(`/services-${this.type()}-actives`);
  }

  protected async order({ detail }: ReorderEndCustomEvent): Promise<void> {
    const items = moveItem(this.list.found(), detail.from, detail.to);
    // With false, Ionic puts the dragged element back where it was. The row is then moved by
    // Angular through #newOrder, so the two don't both change the DOM.
    detail.complete(false);
    // Positions are simply the new indexes: if the move results in C, A, B, they get 0, 1 and 2.
    this.#newOrder.set(new Map(items.map(({ id }, index) => [id, index])));
    const saved = await this.#writes.runWrite({
      send: () =>
        this.#categories.setServiceSortOrder(this.type(), this.slice().currentCategoryId() ?? '', items),
      ok: 'New sort order saved',
    });
    // The list is reloaded before #newOrder is cleared, as the rows would otherwise jump back to
    // the old order until the reply arrives. If saving fails, there is no reload and clearing
    // restores the old order.
    if (saved) await this.#reload(this.list.reload());
    this.#newOrder.set(new Map());
  }

  protected async manageCategories(): Promise<void> {
    const result = await this.#modal.openModal(ManageCategories, { type: this.type() });
    // Closing the modal without a change, or without any result, leaves the categories as they
    // are.
    if (result?.isUpdate) {
      await this.#categories.getServiceCategories(
        this.type(),
        `services-${this.type()}-list`,
        undefined,
        true,
      );
    }
  }

  #inCategory(items: readonly CatalogueItem[]): readonly CatalogueItem[] {
    const category = this.slice().currentCategoryId();
    // Items without a category id belong to the "other" category. Both sides are mapped to the
    // same text here so that they compare equal.
    const wanted = category === ServiceConstants.OTHER_CATEGORY_ID ? '' : category;
    // An order that is still being saved wins over the item's own. Items with neither count as 0.
    const positionOf = ({ id, order = 0 }: CatalogueItem) => this.#newOrder().get(id) ?? order;
    // `filter` returns a new array, so sorting in place doesn't touch the cached items. Items with
    // equal positions keep the order they came in.
    return items
      .filter((item) => (item.service_category_id || '') === wanted)
      .sort((a, b) => positionOf(a) - positionOf(b));
  }

  /**
   * Takes a promise that is already running, so items and categories load side by side.
   */
  async #reload(items: Promise<unknown>): Promise<void> {
    await Promise.all([items, this.#categoryList.refresh()]);
    const { categories, currentCategoryId } = this.slice();
    // This needs the new categories, so it must wait for both. If the current category is gone,
    // the items without a category are shown instead of an empty list.
    if (!categories().some(({ id }) => id === currentCategoryId())) {
      currentCategoryId.set(ServiceConstants.OTHER_CATEGORY_ID);
    }
    this.list.text.set('');
  }

  /**
   * With categories, the user returns to the page where they are chosen. The existing state is
   * kept and extended, for packages with the route "services-package-list".
   */
  #goBack(): void {
    if (!this.hasCategories()) {
      this.#categories.onBackRoute(this.type());
      return;
    }
    const specialRoute = `services-${this.type()}-list`;
    this.#navParams.state = { ...this.#navParams.state, type: this.type(), specialRoute };
    void this.#nav.navigateBack('/services-categories');
  }
}
