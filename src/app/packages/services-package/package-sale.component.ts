/*
 * Shows the controls for a package sale and writes straight to the signals of the `PackageSale` it
 * receives, so it keeps no state of its own. Expiry and renewal lock each other: the expiry switch
 * is disabled while renewal is on, and the renewal switch while `cannotRenew` is true. The
 * switches for full and split payment share `renewalPayment`, so turning one on turns the other
 * off, and turning either off sets null.
 */
import { Component, input } from '@angular/core';
import { RepeatTypes } from '@core/constants/repeat-types';
import { PricePipe } from '@core/pipes/price.pipe';
import type { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { RenewalFieldComponent } from '../renewal-field.component';
import type { PackageSale } from './package-sale';

const { WEEKLY_NUM_TYPE, FORTNIGHT_NUM_TYPE, WEEK4_NUM_TYPE, MONTHLY_NUM_TYPE, MONTH6_NUM_TYPE } =
  RepeatTypes;
/**
 * Includes `WEEKLY_NUM_TYPE`, the period each sale starts with. Without it, the select would have
 * no option for that initial value.
 */
const COLLECTED = [WEEKLY_NUM_TYPE, FORTNIGHT_NUM_TYPE, WEEK4_NUM_TYPE, MONTHLY_NUM_TYPE, MONTH6_NUM_TYPE];
/**
 * The options keep the order of `REPEAT_TYPES`, not that of `COLLECTED`. Ids that aren't in
 * `REPEAT_TYPES` add no option.
 */
const REPEAT_COLLECT_PAY_TYPES = RepeatTypes.REPEAT_TYPES.filter(({ id }) => COLLECTED.includes(id));

/** When a client's package expires, whether they pay now, and how it renews. */
@Component({
  selector: 'app-package-sale',
  imports: [FORM, PricePipe, RenewalFieldComponent],
  template: `
    @let terms = sale().terms;
    <app-switch-field
      label="Set this package to expire after a certain date"
      [disabled]="terms.renews()"
      [(isOn)]="terms.expires"
    />
    @if (terms.expires()) {
      <app-field
        class="hanging"
        label="Expiry date"
        [isShort]="true"
        [hasError]="errors().has('expiry_date_ts')"
      >
        <app-date-control controlId="package-form-expiry-date" [(model)]="terms.expiryDate" />
      </app-field>
    }
    @if (sale().canPay()) {
      <app-switch-field [label]="'Make a payment ' + sale().storedMethod()" [(isOn)]="sale().isMakePayment" />
    }
    <h2 class="heading">Auto renew</h2>
    <app-renewal-field
      label="Automatically renew this package when it runs out"
      [disabled]="terms.cannotRenew()"
      [(isOn)]="terms.renews"
    />
    @if (sale().hasRenewalPayment()) {
      <app-switch-field
        label="Also collect the full payment due from their card, upon package renewal"
        [isOn]="sale().renewalPayment() === 'full'"
        [disabled]="!sale().cost()"
        (isOnChange)="sale().renewalPayment.set($event ? 'full' : null)"
      />
      @if (sale().canSplit()) {
        <app-switch-field
          label="Create split recurring payments to pay for the packages renewed"
          [isOn]="sale().isSplit()"
          [disabled]="!sale().cost()"
          (isOnChange)="sale().renewalPayment.set($event ? 'split' : null)"
        />
      }
      @if (sale().isSplit()) {
        <app-field
          class="hanging"
          label="Split payment period"
          [isShort]="true"
          [isSelect]="true"
          [hasError]="errors().has('paymentCount')"
        >
          <span class="duration">
            <app-number-control label="Number of payments" [min]="0" [(model)]="sale().paymentCount" />
            <select aria-label="Period" [(ngModel)]="sale().period">
              @for (period of periods; track period.id) {
                <option [value]="period.id">{{ period.durationTitle }}</option>
              }
            </select>
          </span>
        </app-field>
        @if (sale().payment() !== null) {
          <p class="form-note">
            <strong>{{ sale().payment() | price }}</strong> per {{ titles[sale().period()] }}
          </p>
        }
      }
    }
  `,
})
export class PackageSaleComponent {
  /**
   * Its methods and signals are called in the template, so a change by the page or by the sale
   * itself, such as a promo code that makes the package free, appears here too.
   */
  readonly sale = input.required<PackageSale>();
  /**
   * The template asks for 'expiry_date_ts' and 'paymentCount', the same keys that
   * `PackageSale.missing` returns. Renaming one there means renaming it here.
   */
  readonly errors = input.required<FieldErrors>();
  protected readonly periods = REPEAT_COLLECT_PAY_TYPES;
  /**
   * Looked up by period id for the note under the split payment. For a price of 199.95 and 4
   * payments, the note shows 49.99 per period, and it is hidden while the number of payments is
   * empty or 0.
   */
  protected readonly titles = RepeatTypes.REPEAT_TITLES;
}
