/*
 * Shows the products sold to a client as cards and lets staff start a sale or remove a product.
 * The rows live in the shared client products state, and the list loads them through the product
 * service when the page is entered. Selling is handed to the product catalogue together with the
 * client. Removing asks for confirmation, then marks the catalogue's product list as stale and
 * reloads this one.
 */
import { Component, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ellipsisVertical, trashOutline } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { WriteService } from '@core/data/write.service';
import { markup } from '@core/records/markup';
import { ClientPage } from '@core/page/client-page';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { clientProducts, servicesState } from '@app/catalogue/catalogue.state';
import { ProductCardComponent } from '@app/catalogue/product-card/product-card.component';
import { ProductModel } from '@app/catalogue/product.model';
import { ProductService } from '@app/catalogue/product.service';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import { maySell } from '../client-rights';

addIcons({ ellipsisVertical, trashOutline });

/** The products sold to a client. Staff can sell another or remove one together with its charge. */
@Component({
  selector: 'app-clients-products',
  imports: [IonIcon, ListFrameComponent, ProductCardComponent],
  template: `
    <app-list-frame
      [list]="list"
      skeleton="card"
      picture="assets/img/products_empty.svg"
      text="No products found"
      [action]="maySell ? 'Add product' : ''"
      (add)="add()"
    >
      @for (product of list.rows(); track product.id) {
        <app-product-card [product]="product" [price]="product.product_price">
          <button
            type="button"
            class="icon-button row-opener"
            [attr.aria-label]="'Actions for ' + product.name"
            (click)="open(product)"
          >
            <ion-icon name="ellipsis-vertical" />
          </button>
        </app-product-card>
      }
    </app-list-frame>
  `,
})
export default class ClientsProductsPage extends ClientPage {
  readonly #categories = inject(ServiceCateService);
  readonly #menu = inject(ActionMenuService);
  readonly #products = inject(ProductService);
  readonly #writes = inject(WriteService);

  /**
   * Decides whether the list offers "Add product". It is read once, when the page is created. An
   * empty action text stands for no button.
   */
  protected readonly maySell = maySell();
  protected readonly list = new PagedList({
    // The slice is looked up through a function, so the list follows the state in use at that
    // moment instead of holding on to one object.
    slice: () => this.state.of(clientProducts),
    load: () => this.#products.getClientProducts(this.client().id),
    record: ProductModel,
  });

  protected onClientEnter(): Promise<void> {
    return this.list.enter();
  }

  protected add(): void {
    // The client goes along so that the catalogue knows whom the sale is for. The page doesn't
    // wait for the result.
    void this.#categories.getServiceCategories('product', 'services-product-list', this.client());
  }

  /**
   * The menu title repeats the product name, so the user can see which card the action applies to.
   * A product without a name gives an empty title.
   */
  protected open(product: ProductModel): void {
    void this.#menu.open(product.name ?? '', [
      { text: 'Remove', icon: 'trash-outline', isDanger: true, act: () => this.#remove(product) },
    ]);
  }

  async #remove({ id }: ProductModel): Promise<void> {
    // The first name reads more naturally in the question. The shown name steps in when the first
    // name is missing or empty.
    const { first, shownName } = this.client();
    // As a tagged template, markup receives the name separately from the fixed text, which itself
    // contains a line break element. A plain template string would join the two before markup
    // could tell them apart.
    const message = markup`This will remove the product from ${first || shownName} and will also remove the transaction charge associated with it (if applicable). Related payment will not be removed.<br/> Are you sure?`;
    // The question belongs to the write, so the delete request is built in a function and not
    // started beforehand.
    const removed = await this.#writes.runWrite({
      ask: { header: 'Remove product', message },
      send: () => this.#products.deleteClientProduct(id ?? ''),
      ok: 'Product removed',
      refused: 'Unable to remove product',
      ignoresServiceText: true,
    });
    // Ends here if the product wasn't removed, so neither list is marked or loaded again.
    if (!removed) return;
    // The catalogue shows how many clients have a product.
    this.state.markStale(this.state.of(servicesState).product);
    // The rows come from the service again instead of being edited here, since the removal can
    // also affect the charge.
    await this.list.reload();
  }
}
