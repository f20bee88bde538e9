import { type Signal, computed, linkedSignal, signal } from '@angular/core';
import { isFuture, parse } from '@core/records/days';
import type { PackageModel } from '@app/catalogue/package.model';

/**
 * Until when a client has a package, or that it renews itself when it runs out: one or the other. Unlimited credits never
 * run out. Only a package that already has both keeps them, e.g. a free one that took over the renewal of another.
 */
export class PackageTerms {
  readonly expires = signal(false);
  readonly expiryDate = signal<string | null>(null);
  readonly cannotRenew: Signal<boolean>;
  readonly #hadBoth = signal(false);
  /** Once it can't renew itself it stays so until somebody switches it on again. */
  readonly renews = linkedSignal<boolean, boolean>({
    source: () => this.cannotRenew(),
    computation: (cannot, before) => !cannot && (before?.value ?? false),
  });

  constructor(held: Signal<PackageModel>) {
    this.cannotRenew = computed(
      () => !this.#hadBoth() && (this.expires() || held().sessionUnlimited || held().classUnlimited),
    );
  }

  /** To be called with the package's record in place. */
  start(expiryDate: string | null = null, renews = false): void {
    this.expires.set(Boolean(expiryDate));
    this.expiryDate.set(expiryDate);
    this.#hadBoth.set(false);
    this.#hadBoth.set(renews && this.cannotRenew());
    this.renews.set(renews);
  }

  /** The first day without the package, if there is one. */
  readonly lastDate = computed(() => (this.expires() ? this.expiryDate() : null));
  readonly isOver = computed(() => this.expires() && !isComing(this.expiryDate()));
}

/** Whether a package can end on this day: tomorrow at the earliest. */
export const isComing = (day: string | null | undefined): boolean => isFuture(parse(day));
export const NOT_COMING = 'Expiry date must be greater than today';
