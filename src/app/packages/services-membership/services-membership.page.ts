/*
 * Connects the membership editor to the sale of that membership. The form and the sale share the
 * `record` signal, so an edited price or duration reaches the sale without being copied. A change
 * of the start date, or of the terms once a start date is set, loads the payment periods again.
 * Errors of the sale join those of the form only while a client is chosen.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { RepeatTypes } from '@core/constants/repeat-types';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { fields } from '@core/records/fields';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { ServiceMembershipModel } from '@app/catalogue/membership.model';
import { ServicesPurchasingControl } from '@app/catalogue/purchasing-control/services-purchasing-control.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { MembershipService } from '../membership.service';
import { ServiceEditorPage } from '../service-editor-page';
import { ServicePriceComponent } from '../service-price.component';
import { missing, toAssign, toForm, toSave } from './membership-form';
import { MembershipSale } from './membership-sale';
import { MembershipSaleComponent } from './membership-sale.component';

/** Adds or edits a membership in the catalogue, or sells it to a client. */
@Component({
  selector: 'app-services-membership',
  imports: [
    FORM,
    EditorFrameComponent,
    IonIcon,
    MembershipSaleComponent,
    RetryComponent,
    ServicePriceComponent,
    ServicesPurchasingControl,
  ],
  templateUrl: './services-membership.page.html',
})
export default class ServicesMembershipPage extends ServiceEditorPage<ServiceMembershipModel> {
  readonly #business = inject(BusinessService);
  readonly #gateway = inject(PaymentGatewayService);
  protected readonly kind = 'membership';
  protected readonly requests = inject(MembershipService);

  protected readonly membership = fields(this.record);
  protected readonly price = this.membership.payment_amount;
  /**
   * Needs `record` and `promoCodes`, which the base class has set up by the time these
   * initializers run. The sale reads both signals live.
   */
  protected readonly sale = new MembershipSale(this.record, this.promoCodes.rows);
  protected readonly hasMinimalTerm = computed(() => this.#business.isSpecialPaymentGateway());
  /**
   * The sale's results are spread last, so they win if both have the same key. That is how
   * `term_count` can be required for a sale but not in the catalogue.
   */
  protected readonly errors = new FieldErrors<string>(() => {
    const missingFields = missing(this.record(), this.hasMinimalTerm());
    return this.sale.client() ? { ...missingFields, ...this.sale.missing() } : missingFields;
  });

  protected readonly termTitle = computed(() => RepeatTypes.titleOf(this.record().term_period));
  protected readonly minimalTermUnit = computed(() =>
    this.#business.isIncludeDebitSuccess() ? 'month' : this.termTitle(),
  );

  /**
   * A cleared date arrives as null or undefined and becomes "", which `startDateError` reports as
   * a missing date.
   */
  protected changeStart(day: unknown): void {
    this.sale.startDate.set(String(day ?? ''));
    this.#showPeriods();
  }

  /** Changes the duration, and with it the payment periods of a sale. */
  protected change(terms: Partial<ServiceMembershipModel>): void {
    // A new object is needed because a signal ignores an update that returns the same reference.
    // The copy also keeps the fields that `terms` leaves out.
    this.record.update((membership) => new ServiceMembershipModel({ ...membership, ...terms }));
    // Without this condition, editing the duration before choosing a start date would raise the
    // error for a missing date.
    if (this.sale.startDate()) this.#showPeriods();
  }

  /**
   * Sessions and classes are counted over the same period as the term, so all three fields change
   * in one update and the payment periods load once.
   */
  protected changePeriod(term_period: string): void {
    this.change({ term_period, count_sessions_period: term_period, count_classes_period: term_period });
  }

  /**
   * Loads the periods even after an error. `MembershipSale.showPeriods` first clears the old list
   * and then stops at the same error, so periods of an earlier date don't stay on the screen.
   */
  #showPeriods(): void {
    const error = this.sale.startDateError();
    if (error) {
      this.errors.mark('assignDate', error);
      this.toast.danger(error);
    }
    void this.sale.showPeriods();
  }

  protected readonly together = [
    ['count_sessions', 'count_sessions_period'],
    ['count_classes', 'count_classes_period'],
    [
      'term_count',
      'term_period',
      'payment_period',
      'term_period_unlimited',
      'unlimited_membership',
      'minimal_term',
    ],
    [
      'is_accumulate_membership',
      'is_accumulate_membership_has_expire',
      'accumulate_membership_expire_periods',
    ],
  ];
  protected readonly toForm = toForm;
  protected readonly toSave = toSave;
  /**
   * Inside the arrow function, `toAssign` is the imported function and not this field. The record
   * and the sale are read at the time of the call.
   */
  protected readonly toAssign = ({ id }: ClientModel) => toAssign(this.record(), this.sale.agreed(id));

  /**
   * Opens the debit contract only if automatic payments were turned on and the business uses
   * Ezidebit. An `isLinked` that is still undefined counts as off. A failure to open the contract
   * rejects the returned promise.
   */
  protected async settle(client: ClientModel): Promise<void> {
    const hasDebit = this.sale.isLinked() && this.#business.isIncludeEzidebit();
    if (hasDebit) await this.#gateway.openDebitContract(client);
  }
}
