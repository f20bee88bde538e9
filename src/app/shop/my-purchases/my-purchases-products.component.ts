import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import type { ShownList } from '@core/data/shown-list';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import type { ProductModel } from '@app/catalogue/product.model';
import { partOf } from './held-list';

addIcons({ informationCircleOutline });

@Component({
  selector: 'app-my-purchases-products',
  imports: [HelpTipDirective, IonIcon, ListFrameComponent, PlainDirective, PricePipe],
  template: `
    <app-list-frame
      [list]="part()"
      skeleton="card"
      picture="assets/img/products_empty.svg"
      text="No products found"
      [isOnlyRead]="true"
    >
      @for (product of items(); track product.id) {
        <div class="card-row">
          @if (product.photo) {
            <img class="card-photo" [src]="product.photo" alt="" loading="lazy" />
          }
          <div class="card-body">
            <h2 class="card-title">
              <span [plain]="product.name"></span>
              @if (product.description) {
                <ion-icon
                  name="information-circle-outline"
                  aria-label="Description"
                  [helpTip]="product.description"
                />
              }
            </h2>
            <div class="price">{{ product.product_price | price }}</div>
            @if (product.assigned) {
              <div class="row-text">Assigned {{ product.assigned }}</div>
            }
          </div>
        </div>
      }
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }

    /* Large enough for a thumb. */
    ion-icon {
      padding: 13px;
      margin: -13px -13px -13px -7px;
      color: var(--icon);
      font-size: 18px;
      vertical-align: -4px;
    }

    .price {
      margin-top: 4px;
    }
  `,
})
export class MyPurchasesProducts {
  readonly items = input.required<readonly ProductModel[]>();
  /** What all purchases are loaded by. */
  readonly list = input.required<ShownList>();
  protected readonly part = computed(() => partOf(this.list(), this.items));
}
