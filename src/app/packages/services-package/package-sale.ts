import { type Signal, computed, inject, linkedSignal, signal } from '@angular/core';
import { RepeatTypes } from '@core/constants/repeat-types';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import type { ServicePackageModel } from '@app/catalogue/package.model';
import type { PromoCodeModel } from '@app/catalogue/promo-codes/promo-code.model';
import { ServiceSale } from '@app/catalogue/sale/service-sale';
import { NOT_COMING, PackageTerms } from '../package-terms';
import { type RenewalPayment, type Sale, expiryOf, paymentOf } from './package-form';

/** Selling a package to a client: its price as for every service, until when they have it, and how renewals are paid. */
export class PackageSale extends ServiceSale {
  readonly #package: Signal<ServicePackageModel>;
  readonly #gateway = inject(BusinessService);
  readonly terms: PackageTerms;

  /** Once a code has brought the price to nothing it stays off until somebody chooses again. */
  readonly renewalPayment = linkedSignal<boolean, RenewalPayment>({
    source: () => Boolean(this.code()) && !this.cost(),
    computation: (isFree, before) => (isFree ? null : (before?.value ?? null)),
  });
  readonly payments = signal<number | null>(null);
  readonly period = signal(RepeatTypes.WEEKLY_NUM_TYPE);

  constructor(service: Signal<ServicePackageModel>, promoCodes: Signal<readonly PromoCodeModel[]>) {
    super(
      computed(() => service().total_cost),
      computed(() => service().discounts_ids),
      promoCodes,
    );
    this.#package = service;
    this.terms = new PackageTerms(service);
  }

  /** Only what the client has stored can pay for a renewal, and only who may take payments says so. */
  readonly hasRenewalPayment = computed(
    () =>
      this.mayPay &&
      this.terms.renews() &&
      !this.#gateway.isIncludePaysmart() &&
      Boolean(this.client()?.force_clientpay_type),
  );
  /** DebitSuccess takes no payments of this kind. */
  readonly canSplit = computed(() => !this.#gateway.isIncludeDebitSuccess());
  readonly isSplit = computed(() => this.hasRenewalPayment() && this.renewalPayment() === 'split');
  /** What each payment of a renewal comes to, which is at the full price. */
  readonly payment = computed(() => paymentOf(this.#package().total_cost, this.payments()));

  override start(client: ClientModel | null): void {
    super.start(client);
    this.terms.start(client && expiryOf(this.#package()));
    this.renewalPayment.set(null);
    this.payments.set(null);
    this.period.set(RepeatTypes.WEEKLY_NUM_TYPE);
  }

  /** What still has to be said, or is wrong. */
  readonly missing = () => ({
    expiry_date_ts: this.terms.isOver() && NOT_COMING,
    payments: this.isSplit() && this.payment() === null,
  });

  /** What was agreed, for the request. */
  agreed(client_id: string): Sale {
    return {
      client_id,
      expiryDate: this.terms.lastDate(),
      renews: this.terms.renews(),
      renewalPayment: this.hasRenewalPayment() ? this.renewalPayment() : null,
      payments: this.payments(),
      period: this.period(),
      discount_id: this.code()?.id,
    };
  }
}
