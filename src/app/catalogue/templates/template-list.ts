import { Directive, computed, inject, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { searched } from '@core/data/searched';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import type { EventCategoryModel } from '@app/events/event-category.model';
import { EventCategoryService } from '@app/events/event-category.service';
import type { EventLocationModel } from '@app/events/event-location.model';
import { EventLocationService } from '@app/events/event-location.service';
import type { TemplateModel } from './template.model';
import type { TemplateService } from './template.service';

addIcons({ createOutline });

/** What the template of both lists needs. */
export const TEMPLATE_LIST_IMPORTS = [
  IonIcon,
  ListFrameComponent,
  PageHeaderComponent,
  PricePipe,
  SafePipe,
  SearchBarComponent,
];

/** The list of session templates and that of class templates, which lead to one editor. */
@Directive()
export abstract class TemplateList<T extends TemplateModel> extends BasePage {
  readonly #state = inject(StateService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #locations = inject(EventLocationService);
  protected readonly categoryService = inject(EventCategoryService);
  protected abstract readonly service: TemplateService<T>;

  protected readonly frame = viewChild.required(ListFrameComponent);
  protected readonly title = computed(() => this.service.noun.replace(/^./, (first) => first.toUpperCase()));
  protected readonly slice = computed(() => this.service.slice);
  protected readonly text = signal('');
  protected readonly shown = searched<T>(
    computed(() => this.slice().items()),
    this.text,
    ({ name }) => name ?? '',
  );
  readonly #categories = signal<readonly EventCategoryModel[]>([]);
  readonly #places = signal<readonly EventLocationModel[]>([]);
  /** Without them the rows would say that they have no category, and the editor would have none to offer. */
  protected readonly hasChoices = signal(false);

  readonly #list = new PagedList<T>(
    () => this.service.slice,
    () => this.service.loadCatalogue(),
  );
  protected readonly refresh = async (): Promise<void> => {
    const before = this.text();
    await Promise.all([this.#loadChoices(), this.#list.reload()]);
    // What was typed in the meantime is meant for the new rows.
    if (!this.slice().hasFailed() && this.text() === before) this.text.set('');
  };
  protected readonly back = (): void => void this.#nav.navigateBack('/tabs/services');

  async ngOnEnter(): Promise<void> {
    if (this.#state.isStale(this.slice())) await this.refresh();
    else await this.#loadChoices();
  }

  protected abstract loadCategories(): Promise<readonly EventCategoryModel[]>;

  /** What a row says beneath name and price. */
  protected facts(template: T): readonly (readonly [label: string, text: string])[] {
    return [
      ['Duration', template.durationStr],
      ['Category', this.categoryService.getNameById(this.#categories(), template.category_id)],
      ['Location', this.#locations.getNameById(this.#places(), template.location_id)],
    ];
  }

  protected search(text: string): void {
    this.text.set(text);
    this.frame().scrollToTop();
  }

  protected edit(template: T = this.service.create()): void {
    this.#navParams.state = {
      template,
      categories: this.#categories(),
      locations: this.#places(),
      ...(this.service.noun === 'class' && { isClass: true }),
    };
    void this.#nav.navigateForward('/services-event-template');
  }

  async #loadChoices(): Promise<void> {
    try {
      const [categories, locations] = await Promise.all([this.loadCategories(), this.#locations.getAll()]);
      this.#categories.set(categories);
      this.#places.set(locations);
    } finally {
      this.hasChoices.set(true);
    }
  }
}
