import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { SafePipe } from '@core/pipes/safe.pipe';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { CatalogueService, KIND_TITLES } from '../catalogue.service';
import { ManageCategories } from '../category-manager/manage-categories.component';
import { ServiceCateService, type ServiceType } from '../service-cate.service';

addIcons({ chevronForward });

/** The categories of one kind. Each leads to its part of the catalogue, "Other" to what has no category. */
@Component({
  selector: 'app-services-categories',
  imports: [IonIcon, ListFrameComponent, PageHeaderComponent, SafePipe],
  template: `
    <app-page-header [title]="kind() + ' categories'" [back]="back" />
    <app-list-frame
      skeleton="line"
      [action]="mayManage ? 'Manage categories' : ''"
      [isLoaded]="slice().isInitCategories()"
      [hasFailed]="slice().hasFailed()"
      [refresh]="reload"
      (add)="manage()"
    >
      @for (category of rows(); track category.id) {
        <button type="button" class="row plain" (click)="open(category.id)">
          <span class="row-body"><span class="row-title" [innerHTML]="category.name | safe"></span></span>
          <ion-icon class="row-sign" name="chevron-forward" aria-hidden="true" />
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

  /** Who only sells to clients takes the catalogue as it is. */
  protected readonly mayManage = inject(BusinessService).trainerAllowed(TrainerConstants.SERVICES_PERMISSION);
  readonly #type = signal<ServiceType>('product');
  readonly #listRoute = signal('');
  protected readonly kind = computed(() => KIND_TITLES[this.#type()]);
  protected readonly slice = computed(() => this.#state.servicesState[this.#type()]);
  protected readonly rows = computed(() => [
    ...this.slice().categories(),
    { id: ServiceConstants.OTHER_CATEGORY_ID, name: 'Other' },
  ]);
  protected readonly back = (): void => this.#service.onBackRoute(this.#type());
  protected readonly reload = (): Promise<void> => this.#reload();

  async ngOnEnter(): Promise<void> {
    const { type, specialRoute } = this.#navParams.state ?? {};
    if (!type) {
      this.#navParams.backRouter();
      return;
    }
    this.#type.set(type as ServiceType);
    this.#listRoute.set(specialRoute as string);
    if (this.#state.isStale(this.slice())) await this.#reload();
  }

  protected open(categoryId: string): void {
    this.slice().currentCategoryId.set(categoryId);
    void this.#nav.navigateForward(`/${this.#listRoute()}`);
  }

  protected async manage(): Promise<void> {
    const result = await this.#modal.openModal(ManageCategories, { type: this.#type() });
    if (result?.isUpdate) await this.#reload();
  }

  async #reload(): Promise<void> {
    await this.#catalogue.reload(this.#type());
    if (!this.slice().categories().length) this.open(ServiceConstants.OTHER_CATEGORY_ID);
  }
}
