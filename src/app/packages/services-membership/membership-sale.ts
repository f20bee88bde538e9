import { type Signal, computed, inject, linkedSignal, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { payloadOf } from '@core/data/read-reply';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { isPast, parse } from '@core/records/days';
import type { ServiceMembershipModel } from '@app/catalogue/membership.model';
import type { PromoCodeModel } from '@app/catalogue/promo-codes/promo-code.model';
import { ServiceSale } from '@app/catalogue/sale/service-sale';
import { MembershipService } from '../membership.service';
import type { Sale } from './membership-form';

/** An upcoming payment period. Days are "yyyy-MM-dd", and `to` is the first day after it. */
export interface UpcomingPeriod {
  readonly id: string;
  readonly from: string;
  readonly to: string;
}

/** The sale of a membership to a client, with its price, start date and payments. */
export class MembershipSale extends ServiceSale {
  readonly #membership: Signal<ServiceMembershipModel>;
  readonly #business = inject(BusinessService);
  readonly #memberships = inject(MembershipService);

  readonly startDate = signal('');
  /** Each change of the terms begins a new list, so that a late reply can't add periods of earlier terms. */
  readonly periods = signal<Choices<UpcomingPeriod> | null>(null);
  readonly isLoading = computed(() => {
    const periods = this.periods();
    return periods !== null && !periods.isLoaded() && !periods.hasFailed();
  });
  readonly skipped = linkedSignal<unknown, ReadonlySet<string>>({
    source: this.periods,
    computation: () => new Set(),
  });

  /**
   * Automatic payments require a stored payment method and the right to take payments. With Debitsuccess and
   * Paysmart, they are linked after the sale.
   */
  readonly canLink = computed(
    () =>
      this.canPay() &&
      Boolean(this.client()?.force_clientpay_type) &&
      !this.#business.isIncludeDebitSuccess() &&
      !this.#business.isIncludePaysmart(),
  );
  /** Turned off when automatic payments become impossible. They stay off until the user turns them on again. */
  readonly isLinked = linkedSignal<boolean, boolean | undefined>({
    source: this.canLink,
    computation: (canLink, before) => (canLink ? before?.value : undefined),
  });

  constructor(membership: Signal<ServiceMembershipModel>, promoCodes: Signal<readonly PromoCodeModel[]>) {
    super(
      computed(() => membership().payment_amount),
      computed(() => membership().discounts_ids),
      promoCodes,
    );
    this.#membership = membership;
  }

  override start(client: ClientModel | null): void {
    super.start(client);
    this.startDate.set('');
    this.periods.set(null);
    this.isLinked.set(undefined);
  }

  /** The error of the start date, or "". */
  startDateError(): string {
    if (!this.startDate()) return 'Membership start date is required';
    const isTooEarly = this.isLinked() && isPast(parse(this.startDate()));
    return isTooEarly ? 'Membership start date must not be earlier than today' : '';
  }

  /**
   * Fields that are missing or invalid. A membership needs a duration to be sold, but not in the catalogue.
   */
  readonly missing = () => ({ assignDate: this.startDateError(), term_count: !this.#hasTerm() });

  #hasTerm(): boolean {
    const { unlimited_membership, term_count } = this.#membership();
    return unlimited_membership || Boolean(term_count);
  }

  /** Loads the payment periods again. There are none without a start date or a duration. */
  async showPeriods(): Promise<void> {
    const [start, membership] = [this.startDate(), this.#membership()];
    this.periods.set(null);
    if (this.startDateError() || !this.#hasTerm()) return;
    const periods = new Choices('payment periods', async () => {
      const reply = await lastValueFrom(this.#memberships.getRecurringPeriodsGenerate(start, membership));
      return Object.entries(payloadOf<Record<string, UpcomingPeriod>>(reply)).map(([id, period]) => ({
        ...period,
        id: period.id ?? id,
      }));
    });
    this.periods.set(periods);
    await periods.load();
  }

  /** Skips a period, or restores it. */
  toggle(id: string): void {
    const ids = new Set(this.skipped());
    if (!ids.delete(id)) ids.add(id);
    this.skipped.set(ids);
  }

  /** Returns what was agreed, for the request. */
  agreed(client_id: string): Sale {
    const periods = this.periods()?.rows() ?? [];
    return {
      client_id,
      start_date: this.startDate(),
      connect_rec_payment: this.isLinked(),
      excluded_timeframes: periods.map(({ id }) => id).filter((id) => this.skipped().has(id)),
      discount_id: this.code()?.id,
    };
  }
}
