/*
 * Lets the user choose a category and then opens the list of items for it. The navigation state
 * supplies the type and the route of that list, and the type selects the slice of shared state
 * that both paged lists work on. Entering, refreshing and managing categories all end in
 * `#skipIfEmpty`, which goes straight to the items if no categories exist.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { type ListSlice, PagedList } from '@core/data/paged-list';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { servicesState } from '../catalogue.state';
import { CatalogueService, KIND_TITLES } from '../catalogue.service';
import { ManageCategories } from '../category-manager/manage-categories.component';
import { ServiceCateService, type ServiceType } from '../service-cate.service';

addIcons({ chevronForward });

/** The categories of products, packages or memberships. "Other" contains the items without a category. */
@Component({
  selector: 'app-services-categories',
  imports: [IonIcon, ListFrameComponent, PageHeaderComponent, PlainDirective],
  template: `
    <app-page-header [title]="kind() + ' categories'" [back]="back" />
    <app-list-frame
      [list]="list"
      skeleton="line"
      [action]="mayManage ? 'Manage categories' : ''"
      [refresh]="refresh"
      (add)="manage()"
    >
      @for (category of list.rows(); track category.id) {
        <button type="button" class="row plain" (click)="open(category.id)">
          <span class="row-body"><span class="row-title" [plain]="category.name"></span></span>
          <ion-icon class="row-icon" name="chevron-forward" />
        </button>
      }
    </app-list-frame>
  `,
})
export default class ServicesCategoriesPage extends BasePage {
  readonly #state = inject(StateService);
  readonly #navParams = inject(NavParamsService);
  readonly #nav = inject(NavService);
  readonly #modal = inject(ModalService);
  readonly #catalogue = inject(CatalogueService);
  readonly #service = inject(ServiceCateService);

  /** Trainers who can only sell can't edit the catalogue. */
  protected readonly mayManage = inject(BusinessService).trainerAllowed(TrainerConstants.SERVICES_PERMISSION);
  /**
   * The initial type is a placeholder until `ngOnEnter` reads the navigation state. The slice, the
   * title and both loads follow this signal.
   */
  readonly #type = signal<ServiceType>('product');
  readonly #listRoute = signal('');
  protected readonly kind = computed(() => KIND_TITLES[this.#type()]);
  protected readonly slice = computed(() => this.#state.of(servicesState)[this.#type()]);
  /**
   * "Other" is added after the loaded categories, so the rows alone can't show that there are
   * none. `#skipIfEmpty` therefore looks at the categories in the slice.
   */
  protected readonly list = new PagedList({
    slice: () => this.slice().categoryList,
    load: () => this.#service.getAll(this.#type()),
    arrange: (categories) => [...categories, { id: ServiceConstants.OTHER_CATEGORY_ID, name: 'Other' }],
  });
  /** Preloads the items for the next page. */
  readonly #items = new PagedList({
    slice: () => this.slice() as ListSlice<object>,
    load: () => this.#catalogue.getAll(this.#type()),
  });
  /**
   * An arrow function keeps `this` when the header calls it. The same applies to `refresh` and the
   * list frame.
   */
  protected readonly back = (): void => this.#service.onBackRoute(this.#type());
  protected readonly refresh = (): Promise<void> =>
    this.#skipIfEmpty(this.list.refresh(), this.#items.refresh());

  async ngOnEnter(): Promise<void> {
    const { type, specialRoute } = this.#navParams.state ?? {};
    // Without a type in the state, the page keeps the type and route of its previous visit, so
    // returning to it still works.
    if (type) {
      this.#type.set(type as ServiceType);
      this.#listRoute.set(specialRoute as string);
    }
    // After the phone's back button, the state is that of an item that was open.
    if (!this.#listRoute()) {
      // No route is known from this or an earlier visit, so there is no list to open.
      this.#navParams.backRouter();
      return;
    }
    // The type must be set by now, because both lists read it as soon as they start loading. They
    // load in parallel.
    await this.#skipIfEmpty(this.list.enter(), this.#items.enter());
  }

  /**
   * The category is stored before navigating, so that the list of items finds it in the shared
   * state.
   */
  protected open(categoryId: string, replaceUrl = false): void {
    this.slice().currentCategoryId.set(categoryId);
    void this.#nav.navigateForward(`/${this.#listRoute()}`, { replaceUrl });
  }

  protected async manage(): Promise<void> {
    const result = await this.#modal.openModal(ManageCategories, { type: this.#type() });
    // Closing the modal without changes loads nothing. After a change, the items are refreshed
    // too, as they may belong to other categories now.
    if (result?.isUpdate) await this.#skipIfEmpty(this.list.reload(), this.#items.refresh());
  }

  /** Without categories, the list of items opens directly, unless the user has left the page. */
  async #skipIfEmpty(...loads: readonly Promise<void>[]): Promise<void> {
    await Promise.all(loads);
    // A list that failed or hasn't loaded isn't the same as an empty one, so in those cases the
    // user stays here.
    const isNone = this.list.isLoaded() && !this.list.hasFailed() && !this.slice().categories().length;
    // Replaces this page in the history. Otherwise going back from the items would lead here and
    // straight forward again.
    if (isNone && this.isOnTop()) this.open(ServiceConstants.OTHER_CATEGORY_ID, true);
  }
}
