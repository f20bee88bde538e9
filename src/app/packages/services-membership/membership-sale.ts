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

/** A payment period to come. Days are "yyyy-MM-dd", and `to` is the first day after it. */
export interface ComingPeriod {
  readonly id: string;
  readonly from: string;
  readonly to: string;
}

/** Selling a membership to a client: its price as for every service, when it begins, and which payments it will have. */
export class MembershipSale extends ServiceSale {
  readonly #membership: Signal<ServiceMembershipModel>;
  readonly #gateway = inject(BusinessService);
  readonly #memberships = inject(MembershipService);

  readonly startDate = signal('');
  /** The periods of these very terms. Each change of the terms begins a new list, so that no late answer gets into it. */
  readonly periods = signal<Choices<ComingPeriod> | null>(null);
  readonly isLoading = computed(() => {
    const periods = this.periods();
    return periods !== null && !periods.isLoaded() && !periods.hasFailed();
  });
  readonly skipped = linkedSignal<unknown, ReadonlySet<string>>({
    source: this.periods,
    computation: () => new Set(),
  });

  /**
   * Only what the client has stored can pay by itself, and only who may take payments says so. The other gateways link a
   * membership once it is sold.
   */
  readonly canLink = computed(
    () =>
      this.canPay() &&
      Boolean(this.client()?.force_clientpay_type) &&
      !this.#gateway.isIncludeDebitSuccess() &&
      !this.#gateway.isIncludePaysmart(),
  );
  /** Once it was impossible it stays off until somebody switches it on again. */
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

  /** What is wrong with the start date, if anything is. */
  startDateError(): string {
    if (!this.startDate()) return 'Membership start date is required';
    const isLate = this.isLinked() && isPast(parse(this.startDate()));
    return isLate ? 'Membership start date must not be earlier than today' : '';
  }

  /** What still has to be said, or is wrong. The catalogue may have a membership without a term, a client may not. */
  readonly missing = () => ({ assignDate: this.startDateError(), term_count: !this.#hasTerm() });

  #hasTerm(): boolean {
    const { unlimited_membership, term_count } = this.#membership();
    return unlimited_membership || Boolean(term_count);
  }

  /** Asks for the payment periods anew. There are none without a start date or a duration. */
  async showPeriods(): Promise<void> {
    const [start, membership] = [this.startDate(), this.#membership()];
    this.periods.set(null);
    if (this.startDateError() || !this.#hasTerm()) return;
    const periods = new Choices('payment periods', async () => {
      const reply = await lastValueFrom(this.#memberships.getRecurringPeriodsGenerate(start, membership));
      return Object.entries(payloadOf<Record<string, ComingPeriod>>(reply)).map(([id, period]) => ({
        ...period,
        id: period.id ?? id,
      }));
    });
    this.periods.set(periods);
    await periods.load();
  }

  /** Leaves a period out, or takes it back in. */
  toggle(id: string): void {
    const ids = new Set(this.skipped());
    if (!ids.delete(id)) ids.add(id);
    this.skipped.set(ids);
  }

  /** What was agreed, for the request. */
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
