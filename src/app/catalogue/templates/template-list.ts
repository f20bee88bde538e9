/*
 * Loads templates together with the categories and locations that give their ids a name, and opens
 * the editor with all three. A subclass supplies the template service and the way to load
 * categories. Templates come from the service's shared slice, so a stale mark set elsewhere takes
 * effect on the next entry. The editor gets its data through the navigation parameters, not
 * through the route.
 */
import { Directive, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline } from 'ionicons/icons';
import { Choices } from '@core/data/choices';
import { PagedList } from '@core/data/paged-list';
import { LoaderService } from '@core/feedback/loader.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import type { EventCategoryModel } from '@app/events/event-category.model';
import { EventCategoryService } from '@app/events/event-category.service';
import { EventLocationService } from '@app/events/event-location.service';
import type { TemplateModel } from './template.model';
import type { TemplateService } from './template.service';

// Runs once when the module loads, so that the icon can be found by its name in the template.
addIcons({ createOutline });

/** The imports that both lists need. */
export const TEMPLATE_LIST_IMPORTS = [
  IonIcon,
  ListFrameComponent,
  PageHeaderComponent,
  PricePipe,
  RetryComponent,
  PlainDirective,
  SearchBarComponent,
];

/** The list of session or class templates. Both open the same editor. */
@Directive()
export abstract class TemplateList<T extends TemplateModel> extends BasePage {
  readonly #loader = inject(LoaderService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  readonly #locations = inject(EventLocationService);
  protected readonly categoryService = inject(EventCategoryService);
  protected abstract readonly service: TemplateService<T>;

  /**
   * Subclass fields are set after those of this class, so the service may only be read lazily, as
   * here and in the callbacks below. "class" becomes "Class".
   */
  protected readonly title = computed(() => this.service.noun.replace(/^./, (first) => first.toUpperCase()));
  protected readonly list = new PagedList<T>({
    slice: () => this.service.slice,
    load: () => this.service.loadCatalogue(),
    textOf: ({ name }) => name,
  });
  protected readonly categories = new Choices('categories', () => this.loadCategories());
  protected readonly locations = new Choices('locations', () => this.#locations.getAll());
  protected readonly back = (): void => void this.#nav.navigateBack('/tabs/services');

  /**
   * The stale check has to come before the list is entered, as loading may clear the mark.
   */
  async ngOnEnter(): Promise<void> {
    // Clears the search, so that a changed template is visible.
    if (this.#state.isStale(this.service.slice)) this.list.text.set('');
    // Names and templates load side by side. Until a name list has arrived, its facts show an
    // empty text.
    await Promise.all([this.list.enter(), this.categories.load(), this.locations.load()]);
  }

  protected abstract loadCategories(): Promise<readonly EventCategoryModel[]>;

  /** The details below the name and price. */
  protected facts(template: T): readonly (readonly [label: string, text: string])[] {
    return [
      ['Duration', template.durationStr],
      ['Category', this.#nameIn(this.categories, this.categoryService, template.category_id)],
      ['Location', this.#nameIn(this.locations, this.#locations, template.location_id)],
    ];
  }

  /** Empty while loading. "Unknown" after an error, as it may have a name. */
  #nameIn<R>(
    { rows, isLoaded, hasFailed }: Choices<R>,
    names: { getNameById(rows: readonly R[], id?: string): string },
    id?: string,
  ): string {
    // A loaded list without a name for the id gives the fixed text, so an empty result here means
    // that the list is still loading.
    if (isLoaded()) return names.getNameById(rows(), id) || 'No location assigned';
    return hasFailed() ? 'Unknown' : '';
  }

  /**
   * Without an argument this starts a new template, which has no id. An existing one still opens
   * if a list fails again, with the rows at hand.
   */
  protected async edit(template: T = this.service.create()): Promise<void> {
    // Picks the lists before loading, so that only those are requested and checked again
    // afterwards.
    const missing = [this.categories, this.locations].filter(({ isLoaded }) => !isLoaded());
    // The load functions are called detached from their objects, so they must not depend on the
    // caller for "this".
    await this.#loader.during(() => Promise.all(missing.map(({ load }) => load())));
    // A new template needs the lists, as it starts with the first category and location.
    if (!template.id && missing.some(({ isLoaded }) => !isLoaded())) return;
    // Has to be set before navigating, as the editor takes its input from here. For sessions the
    // isClass key is absent, because spreading false adds nothing.
    this.#navParams.state = {
      template,
      categories: this.categories.rows(),
      locations: this.locations.rows(),
      ...(this.service.noun === 'class' && { isClass: true }),
    };
    void this.#nav.navigateForward('/services-event-template');
  }
}
