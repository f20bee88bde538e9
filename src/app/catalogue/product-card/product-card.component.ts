/*
 * Renders one product as a row with its photo, name, price and sale date, and leaves the end of
 * the row to projected content. The photo, the description's help icon and the date are left out
 * if they are empty. The price is an input of its own, so the parent decides which amount is
 * shown.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import type { ProductModel } from '../product.model';

addIcons({ informationCircleOutline });

/** A product in a list. Its content goes at the end. */
@Component({
  selector: 'app-product-card',
  imports: [HelpTipDirective, IonIcon, PlainDirective, PricePipe],
  host: { class: 'card-row' },
  template: `
    @let item = product();
    @if (item.photo) {
      <img class="card-photo" [src]="item.photo" alt="" loading="lazy" />
    }
    <div class="card-body">
      <h2 class="card-title" [plain]="item.name"></h2>
      <div class="price">
        {{ price() | price }}
        @if (item.description) {
          <ion-icon name="information-circle-outline" aria-label="Description" [helpTip]="item.description" />
        }
      </div>
      @if (item.assigned) {
        <div class="row-text">Assigned {{ item.assigned }}</div>
      }
    </div>
    <ng-content />
  `,
  styles: `
    /* If large text would break a word or the price, the content at the end wraps below. */
    :host {
      flex-wrap: wrap;
    }

    .card-body {
      flex: 1 1 min-content;
    }

    .card-title {
      overflow-wrap: break-word;
    }

    /* Large enough for a thumb, and above the button that opens the row. */
    ion-icon {
      position: relative;
      z-index: 1;
      padding: 13px;
      margin: -13px -13px -13px -11px;
      color: var(--icon);
      font-size: 18px;
      vertical-align: -3px;
    }

    .price {
      margin-top: 4px;
    }
  `,
})
export class ProductCardComponent {
  /**
   * Asks only for the properties that the template shows, each of them optional, so that a parent
   * can also pass a plain object instead of a complete ProductModel.
   */
  readonly product =
    input.required<Partial<Pick<ProductModel, 'name' | 'photo' | 'description' | 'assigned'>>>();
  /**
   * Must be set, but may be null, which goes to the price pipe as it is.
   */
  readonly price = input.required<number | null>();
}
