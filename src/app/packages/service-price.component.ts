/*
 * Edits the category, price and Free switch of a service through two-way models, so the values
 * belong to the form around it. Once the sale has a client, the category and the switch disappear,
 * the price can be edited even at 0, and the discount code takes the place of the payment
 * category. The switch and the price update each other: the switch sets the price to 0 and back,
 * and a typed price sets the switch.
 */
import { Component, computed, inject, input, model, signal } from '@angular/core';
import { StateService } from '@core/state/state.service';
import { FORM } from '@core/ui/form';
import { KIND_TITLES } from '@app/catalogue/catalogue.service';
import { servicesState } from '@app/catalogue/catalogue.state';
import { SaleDiscountComponent } from '@app/catalogue/sale/sale-discount.component';
import type { ServiceSale } from '@app/catalogue/sale/service-sale';

/**
 * The category and price of a package or membership. When it is sold, there is a discount code too, and when
 * it is edited, a category for its payments.
 */
@Component({
  selector: 'app-service-price',
  imports: [FORM, SaleDiscountComponent],
  template: `
    @if (!sale().client()) {
      <app-choice-field
        [label]="title() + ' category'"
        [help]="help().category"
        none="Other"
        [choices]="categories()"
        [(chosen)]="category"
      />
      <app-switch-field label="Free" [isOn]="isFree()" (isOnChange)="changeFree($event)" />
    }
    <app-field label="Price" [isShort]="true">
      <app-number-control
        decimal="true"
        [prefix]="state.globalState.currencySign()"
        [suffix]="per()"
        [disabled]="isFree() && !sale().client()"
        [model]="price()"
        (modelChange)="changePrice($event)"
      />
    </app-field>
    @if (sale().client()) {
      <app-sale-discount [sale]="sale()" />
    } @else {
      <app-choice-field
        label="Payment category"
        [help]="help().paymentCategory"
        [choices]="paymentCategories()"
        [(chosen)]="paymentCategory"
      />
    }
  `,
})
export class ServicePriceComponent {
  protected readonly state = inject(StateService);

  readonly kind = input.required<'package' | 'membership'>();
  readonly sale = input.required<ServiceSale>();
  readonly paymentCategories = input.required<readonly { readonly id?: string; readonly name?: string }[]>();
  /** How often the price is paid: "per month". */
  readonly per = input('');
  /**
   * Not derived from isFree or the reverse, so both handlers below have to write the two together.
   */
  readonly price = model.required<number>();
  readonly isFree = model.required<boolean>();
  readonly category = model<string>();
  readonly paymentCategory = model<string>();

  protected readonly title = computed(() => KIND_TITLES[this.kind()]);
  protected readonly help = computed(() => ({
    category: `Sort into different display categories, useful if you have many ${this.title()}s`,
    paymentCategory: `Payments received for this '${this.title()}' will be categorized using the 'Payment Category' chosen`,
  }));
  /**
   * The kind picks the part of the state to read, so another kind changes the titles and these
   * choices together.
   */
  protected readonly categories = computed(() => this.state.of(servicesState)[this.kind()].categories());
  /** The price before the service was made free, to restore it. */
  readonly #formerPrice = signal(0);

  /**
   * Turning Free on at a price of 50 sets 50 aside and makes the price 0; turning it off brings
   * back 50.
   */
  protected changeFree(isFree: boolean): void {
    // Has to come before the next line, which overwrites the price with 0.
    if (isFree) this.#formerPrice.set(this.price());
    this.price.set(isFree ? 0 : this.#formerPrice());
    this.isFree.set(isFree);
  }

  protected changePrice(price: unknown): void {
    // Forgets the price that was set aside, so that turning Free off later can't bring back an
    // older amount.
    this.#formerPrice.set(0);
    this.price.set(price as number);
    // 0, null and an empty text all count as free. The cast above converts nothing.
    this.isFree.set(!price);
  }
}
