import { type Signal, computed, inject, linkedSignal, signal } from '@angular/core';
import { RepeatTypes } from '@core/constants/repeat-types';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import type { ServicePackageModel } from '@app/catalogue/package.model';
import type { PromoCodeModel } from '@app/catalogue/promo-codes/promo-code.model';
import { ServiceSale } from '@app/catalogue/sale/service-sale';
import { EXPIRY_ERROR, PackageTerms } from '../package-terms';
import { type RenewalPayment, type Sale, expiryOf, paymentOf } from './package-form';

/** The sale of a package to a client, with its price, expiry date and renewal. */
export class PackageSale extends ServiceSale {
  readonly #package: Signal<ServicePackageModel>;
  readonly #business = inject(BusinessService);
  readonly terms: PackageTerms;

  /** Turned off if a promo code makes the package free, until the user chooses again. */
  readonly renewalPayment = linkedSignal<boolean, RenewalPayment>({
    source: () => Boolean(this.code()) && !this.cost(),
    computation: (isFree, before) => (isFree ? null : (before?.value ?? null)),
  });
  readonly paymentCount = signal<number | null>(null);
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

  /** Paying for renewals requires a stored payment method and the right to take payments. */
  readonly hasRenewalPayment = computed(
    () =>
      this.mayPay &&
      this.terms.renews() &&
      !this.#business.isIncludePaysmart() &&
      Boolean(this.client()?.force_clientpay_type),
  );
  /** Debitsuccess doesn't support split payments. */
  readonly canSplit = computed(() => !this.#business.isIncludeDebitSuccess());
  readonly isSplit = computed(() => this.hasRenewalPayment() && this.renewalPayment() === 'split');
  /** The amount of each payment for a renewal, which costs the full price. */
  readonly payment = computed(() => paymentOf(this.#package().total_cost, this.paymentCount()));

  override start(client: ClientModel | null): void {
    super.start(client);
    this.terms.start(client && expiryOf(this.#package()));
    this.renewalPayment.set(null);
    this.paymentCount.set(null);
    this.period.set(RepeatTypes.WEEKLY_NUM_TYPE);
  }

  /** Fields that are missing or invalid. */
  readonly missing = () => ({
    expiry_date_ts: this.terms.isOver() && EXPIRY_ERROR,
    paymentCount: this.isSplit() && this.payment() === null,
  });

  /** Returns what was agreed, for the request. */
  agreed(client_id: string): Sale {
    return {
      client_id,
      expiryDate: this.terms.chosenExpiry(),
      renews: this.terms.renews(),
      renewalPayment: this.hasRenewalPayment() ? this.renewalPayment() : null,
      paymentCount: this.paymentCount(),
      period: this.period(),
      discount_id: this.code()?.id,
    };
  }
}
