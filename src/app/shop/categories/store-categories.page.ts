/*
 * Lets the client pick a category before seeing the items in it. On entry, the page takes the type
 * from the navigation parameters, then loads the categories and the store's items side by side.
 * The rows combine both: a category is shown only if an item of this type belongs to it. If
 * "Other" turns out to be the sole row, the page opens it directly instead of offering a choice of
 * one.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { PagedList } from '@core/data/paged-list';
import { BasePage } from '@core/page/base-page';
import { PlainDirective } from '@core/pipes/plain.directive';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { KIND_TITLES } from '@app/catalogue/catalogue.service';
import type { ServiceCategory } from '@app/catalogue/catalogue.state';
import { ServiceCateService, type ServiceType } from '@app/catalogue/service-cate.service';
import { storeState } from '../shop.state';
import { categoryOf } from '../store-data';
import { storeList } from '../store-list';
import { StoreService } from '../store.service';

// The template refers to this icon by name, which works only once it is registered.
addIcons({ chevronForward });

const { OTHER_CATEGORY_ID } = ServiceConstants;

/** Categories of one type that have items for sale. "Other" contains the items without a category. */
@Component({
  selector: 'app-store-categories',
  imports: [IonIcon, ListFrameComponent, PageHeaderComponent, PlainDirective],
  template: `
    <app-page-header [title]="title()" [back]="back" />
    <app-list-frame [list]="list" skeleton="line" text="This store is empty" [refresh]="refresh">
      @for (category of list.rows(); track category.id) {
        <button type="button" class="row plain" (click)="store.openCategory(type(), category.id)">
          <span class="row-body"><span class="row-title" [plain]="category.name"></span></span>
          <ion-icon class="row-icon" name="chevron-forward" />
        </button>
      }
    </app-list-frame>
  `,
})
export default class StoreCategoriesPage extends BasePage {
  readonly #categories = inject(ServiceCateService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  protected readonly store = inject(StoreService);

  /**
   * The list and the title read this signal, so it must be set before anything loads. Until then
   * it holds a default.
   */
  protected readonly type = signal<ServiceType>('package');
  protected readonly title = computed(() => `${KIND_TITLES[this.type()]} categories`);
  /**
   * The callbacks read the type when they run, so one list serves whichever type the page was
   * opened with.
   */
  protected readonly list = new PagedList<ServiceCategory>({
    slice: () => this.#state.of(storeState)[this.type()].categories,
    load: () => this.#categories.getAll(this.type()),
    arrange: (categories) => this.#withItems(categories),
  });
  /**
   * Its rows aren't displayed here. It loads the items that `#withItems` needs to tell which
   * categories are in use.
   */
  readonly #items = storeList(() => this.store.items());

  protected readonly back = (): void => this.store.onBackRoute();
  /**
   * Refreshing repeats the check on entry, as the reloaded data may leave nothing but "Other".
   */
  protected readonly refresh = (): Promise<void> =>
    this.#skipIfNone(this.list.refresh(), this.#items.refresh());

  async ngOnEnter(): Promise<void> {
    const type = this.#navParams.state?.['type'];
    // Without a type there is nothing to load, so go back and stop here.
    if (!type) {
      this.#navParams.backRouter();
      return;
    }
    this.type.set(type as ServiceType);
    // Both loads start before `#skipIfNone` is called, so they run in parallel.
    await this.#skipIfNone(this.list.enter(), this.#items.enter());
  }

  /**
   * Keeps the order of the categories and puts "Other" last. With categories 3 and 5, and items in
   * 5 and in none, the rows are 5 and "Other". Without items there are no rows at all, not even
   * "Other".
   */
  #withItems(categories: readonly ServiceCategory[]): readonly ServiceCategory[] {
    const items = this.store.items().filter(({ type }) => type === this.type());
    const used = new Set(items.map((item) => categoryOf(item, categories)));
    return [...categories, { id: OTHER_CATEGORY_ID, name: 'Other' }].filter(({ id }) => used.has(id));
  }

  /** Skips this page if there are no categories to choose from, unless the client has already left it. */
  async #skipIfNone(...loads: readonly Promise<void>[]): Promise<void> {
    // The rows depend on both loads, so checking after just one could skip the page wrongly.
    await Promise.all(loads);
    const [first, ...others] = this.list.rows();
    // An empty list doesn't count as none: `first` is then undefined, and the page stays to say
    // that the store is empty.
    const isNone = this.list.isLoaded() && first?.id === OTHER_CATEGORY_ID && !others.length;
    if (isNone && this.isOnTop()) this.store.openCategory(this.type(), OTHER_CATEGORY_ID, true);
  }
}
