/*
 * Shows the payment side of selling a membership: a hint when the client has no payment method,
 * the switch for automatic payments, and the upcoming periods with a way to skip or restore each.
 * It keeps no state of its own. Choices go straight into the signals of the sale and of the
 * membership form, and the template follows those same signals. The rows appear once the sale has
 * periods, and a note is added for a membership without an end.
 */
import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { AlertService } from '@core/feedback/alert.service';
import { isFuture, parse } from '@core/records/days';
import type { Fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';
import { PeriodRowComponent } from '@core/ui/period-row/period-row.component';
import { periodText } from '@core/ui/period-row/period-text';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import type { ServiceMembershipModel } from '@app/catalogue/membership.model';
import type { PaymentCategoryModel } from '@app/finances/payment-category.model';
import type { UpcomingPeriod, MembershipSale } from './membership-sale';

// Runs when the module loads, before the template can ask for the icon by its name in kebab case.
addIcons({ informationCircleOutline });

/**
 * Shown when the start of a skipped period is no longer in the future, in which case the period
 * stays skipped.
 */
const CANNOT_RESTORE =
  'Unable to restore this payment as it has already gone past the scheduled payment date.<br/>' +
  'If still required, you can perform a manual payment instead.';

/** Whether a membership is paid automatically, and for which periods. */
@Component({
  selector: 'app-membership-sale',
  imports: [FORM, IonIcon, PeriodRowComponent, RetryComponent, SkeletonComponent],
  template: `
    @if (sale().canPay() && !sale().client()?.force_clientpay_type) {
      <p class="info">
        <ion-icon name="information-circle-outline" />
        <span>
          This client does not yet have any payment method stored. Set this up first if you also want to
          collect payments with this membership
        </span>
      </p>
    }
    @if (sale().canLink()) {
      <app-switch-field
        [label]="'Setup linked ' + sale().client()?.gatewayName + ' payment schedule'"
        [(isOn)]="sale().isLinked"
      />
    }
    @if (sale().isLinked()) {
      <app-choice-field
        label="Payment category"
        [choices]="categories()"
        [(chosen)]="membership().payment_category_id"
      />
      <p class="info">
        <ion-icon name="information-circle-outline" />
        <span>
          This will charge client's stored payment method as per the membership's payment terms. The recurring
          payments are listed below.
        </span>
      </p>
    }
    @if (sale().periods(); as periods) {
      <h2 class="heading">Amount/Payment period</h2>
      <app-retry [lists]="[periods]" />
      @if (sale().isLoading()) {
        <app-skeleton kind="lines" [count]="6" />
      }
      @for (period of periods.rows(); track period.id) {
        @let isSkipped = sale().skipped().has(period.id);
        <app-period-row
          [amount]="membership().payment_amount()"
          [text]="textOf(period)"
          [isSkipped]="isSkipped"
          [actions]="{ skip: !isSkipped, restore: isSkipped }"
          (skip)="sale().toggle(period.id)"
          (restore)="restore(period)"
        />
      }
      @if (membership().unlimited_membership() && periods.isLoaded()) {
        <p class="info">
          <ion-icon name="information-circle-outline" />
          <span>
            Only showing a few first periods. This membership will automatically rollover unless you manually
            cancel it.
          </span>
        </p>
      }
    }
  `,
  styles: `
    app-period-row ::ng-deep .icon-button {
      color: var(--danger);
    }

    app-period-row.skipped ::ng-deep .icon-button {
      color: var(--green-ink);
    }
  `,
})
export class MembershipSaleComponent {
  readonly #alert = inject(AlertService);

  /**
   * The sale object carries its own signals, so the view updates when they change even though this
   * input keeps the same object.
   */
  readonly sale = input.required<MembershipSale>();
  /**
   * A writable signal for each field. The template binds payment_category_id without calling it,
   * so that a choice is written to the form, and calls payment_amount to read its value.
   */
  readonly membership = input.required<Fields<ServiceMembershipModel>>();
  readonly categories = input.required<readonly PaymentCategoryModel[]>();

  protected readonly textOf = ({ from, to }: UpcomingPeriod) => periodText(from, to);

  /**
   * Skipping goes directly to toggle, but restoring depends on the date. With today at 10 March, a
   * skipped period from 16 March is restored, while one from 9 March gives the message and nothing
   * changes.
   */
  protected restore({ id, from }: UpcomingPeriod): void {
    // toggle flips the state, so it restores here just because the template offers this action for
    // skipped periods alone.
    if (isFuture(parse(from))) this.sale().toggle(id);
    else void this.#alert.info(CANNOT_RESTORE, 'Confirmation');
  }
}
