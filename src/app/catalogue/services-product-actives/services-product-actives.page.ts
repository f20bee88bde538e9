/*
 * Lists the clients who hold one product and lets staff remove it from them. The product arrives
 * through the navigation parameters, and its id drives the paged list. Tapping a row opens a menu,
 * whose action asks for confirmation, deletes the sale, marks the cached products as stale and
 * reloads the list.
 */
import { Component, inject, signal } from '@angular/core';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { MessageConstants } from '@core/constants/message.constants';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { BusinessService } from '@core/people/business.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafePipe } from '@core/pipes/safe.pipe';
import { markup } from '@core/records/markup';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { servicesState } from '../catalogue.state';
import type { ProductModel } from '../product.model';
import { ProductService } from '../product.service';
import { ServiceCateService } from '../service-cate.service';

addIcons({ trashOutline });

/** A product that was sold to a client. */
interface Holding {
  readonly id: string;
  readonly client_name: string;
  /** Formatted by the service, including the currency. */
  readonly price: string;
  /**
   * Only tested for being truthy. A row without this object is shown as active.
   */
  readonly sub_name_description?: { readonly is_paused?: unknown };
}

/** The clients who bought a product. It can be removed from each of them together with its charge. */
@Component({
  selector: 'app-services-product-actives',
  imports: [PlainDirective, ListFrameComponent, PageHeaderComponent, SafePipe],
  template: `
    <app-page-header title="Active clients for" [subtitle]="product()?.name ?? ''" [back]="back" />
    <app-list-frame [list]="list" skeleton="lines" picture="" text="No active products found">
      @for (holding of list.rows(); track holding.id) {
        @let isPaused = holding.sub_name_description?.is_paused;
        <button type="button" class="row plain" [disabled]="!canChange" (click)="open(holding)">
          <span class="row-body">
            <span class="row-title" [plain]="'Client: ' + holding.client_name"></span>
            <span class="row-text" [innerHTML]="holding.price | safe"></span>
          </span>
          <span class="badge" [class]="isPaused ? constants.PAUSED_STATUS_STYLE : 'green'">
            {{ isPaused ? constants.PAUSED_STATUS_LABEL : constants.ACTIVE_STATUS_LABEL }}
          </span>
        </button>
      }
    </app-list-frame>
  `,
})
export default class ServicesProductActivesClientPage extends BasePage {
  readonly #categories = inject(ServiceCateService);
  readonly #menu = inject(ActionMenuService);
  readonly #navParams = inject(NavParamsService);
  readonly #products = inject(ProductService);
  readonly #state = inject(StateService);
  readonly #writes = inject(WriteService);

  /**
   * Read once when the page is created. It disables the rows, which are the only way to the menu
   * and so to removing a product.
   */
  protected readonly canChange = inject(BusinessService).canChangePackagesAndMemberships();
  protected readonly constants = ServiceConstants;
  protected readonly product = signal<ProductModel | null>(null);
  /**
   * The list is tied to the product's id, which load reads anew on each call. The empty id is only
   * a fallback for when no product is set.
   */
  protected readonly list = new PagedList<Holding>({
    dependsOn: () => this.product()?.id,
    load: () =>
      this.#categories.getActiveClients('product', this.product()?.id ?? '').pipe(map(rowsOf<Holding>)),
  });
  /**
   * An arrow function, because the template hands it to the header as a value and it must keep its
   * "this".
   */
  protected readonly back = (): unknown => this.#navParams.goBack('/tabs/services');

  async ngOnEnter(): Promise<void> {
    const product = this.#navParams.state?.['product'] as ProductModel | undefined;
    // There is no product to show if the page was opened without navigation parameters, so it goes
    // back before anything is loaded.
    if (!product) {
      this.#navParams.backRouter();
      return;
    }
    // Must come before entering the list, since loading takes the id from this signal.
    this.product.set(product);
    await this.list.enter();
  }

  protected open(holding: Holding): void {
    void this.#menu.open(`Client: ${holding.client_name}`, [
      { text: 'Remove', icon: 'trash-outline', isDanger: true, act: () => this.#remove(holding) },
    ]);
  }

  async #remove(holding: Holding): Promise<void> {
    const message = markup`This will remove the product from <b>${holding.client_name}</b> and will also remove the transaction charge associated with it. Are you sure?`;
    // Covers the whole exchange: the question, the request, and the message for success or
    // refusal. The result tells whether the product was really removed.
    const removed = await this.#writes.runWrite({
      ask: { header: 'Remove Product', message },
      // This is the id of the sale to this client, not of the product, so the client's other
      // purchases have rows of their own.
      send: () => this.#products.deleteClientProduct(holding.id),
      ok: 'Product has been successfully removed',
      refused: MessageConstants.CLIENT_ERROR_MESSAGE,
      ignoresServiceText: true,
    });
    // Nothing has changed on the server in this case, so the list and the cached products stay as
    // they are.
    if (!removed) return;
    // Done before the reload, so the products are marked even if reloading the list fails.
    this.#state.markStale(this.#state.of(servicesState).product);
    await this.list.reload();
  }
}
