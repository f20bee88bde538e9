import { Component, computed, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { IonIcon } from '@ionic/angular/ion-icon';
import { informationCircleOutline, trashOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { stripList } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { markup } from '@core/records/markup';
import { ClientPage } from '@core/page/client-page';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ProductModel } from '@app/catalogue/product.model';
import { ProductService } from '@app/catalogue/product.service';
import { ServiceCateService } from '@app/catalogue/service-cate.service';

addIcons({ informationCircleOutline, trashOutline });

/** The products that a client holds. Here the business sells them another one, or takes one back with its charge. */
@Component({
  selector: 'app-clients-products',
  imports: [HelpTipDirective, IonIcon, ListFrameComponent, PricePipe, SafePipe],
  templateUrl: './clients-products.page.html',
  styleUrl: './clients-products.page.css',
})
export default class ClientsProductsPage extends ClientPage {
  readonly #alert = inject(AlertService);
  readonly #categories = inject(ServiceCateService);
  readonly #loader = inject(LoaderService);
  readonly #menu = inject(ActionMenuService);
  readonly #products = inject(ProductService);
  readonly #writes = inject(WriteService);

  protected readonly isAllowAdd = inject(BusinessService).trainerAllowed(
    TrainerModel.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION,
  );
  protected readonly slice = computed(() => this.state.clientsState.management.products);
  readonly #list = new PagedList<ProductModel>(
    () => this.slice(),
    () =>
      this.#products
        .getClientProducts(this.client().id)
        .pipe(map((reply) => stripList(reply).map((product) => new ProductModel(product)))),
  );
  protected readonly refresh = (): Promise<void> => this.#list.reload();

  protected async onClientEnter(): Promise<void> {
    if (this.state.isStale(this.slice())) await this.#reload();
  }

  protected add(): void {
    void this.#categories.getServiceCategories('product', 'services-product-list', this.client());
  }

  protected open(product: ProductModel): void {
    void this.#menu.open(product.name ?? '', [
      { text: 'Remove', icon: 'trash-outline', isDanger: true, act: () => this.#remove(product) },
    ]);
  }

  async #remove({ id }: ProductModel): Promise<void> {
    const message = markup`This will remove the product from ${this.client().first} and will also remove the transaction charge associated with it (if applicable). Related payment will not be removed.<br/> Are you sure?`;
    if ((await this.#alert.ask({ header: 'Remove product', message })) !== 'yes') return;
    const removed = await this.#writes.runWrite({
      send: () => this.#products.deleteClientProduct(id ?? ''),
      ok: 'Product removed',
      refused: 'Unable to remove product',
      isOwnText: true,
    });
    if (!removed) return;
    // The catalogue counts who holds a product.
    this.state.markStale(this.state.servicesState.product);
    await this.#reload();
  }

  /** The first load shows placeholders, a later one the loader. */
  async #reload(): Promise<void> {
    if (this.slice().isInit()) await this.#loader.during(this.refresh);
    else await this.refresh();
  }
}
