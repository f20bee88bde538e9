import { type Signal, computed, linkedSignal, signal } from '@angular/core';
import { isFuture, parse } from '@core/records/days';
import type { PackageModel } from '@app/catalogue/package.model';

/**
 * Whether a client's package expires on a certain day, or renews when it runs out. It can't do both, and
 * unlimited credits never run out. Only a package that already has both keeps them, e.g. a free one that took
 * over the renewal of another.
 */
export class PackageTerms {
  readonly expires = signal(false);
  readonly expiryDate = signal<string | null>(null);
  readonly cannotRenew: Signal<boolean>;
  readonly #hadBoth = signal(false);
  /** Turned off when renewing becomes impossible. It stays off until the user turns it on again. */
  readonly renews = linkedSignal<boolean, boolean>({
    source: () => this.cannotRenew(),
    computation: (cannot, before) => !cannot && (before?.value ?? false),
  });

  constructor(holding: Signal<PackageModel>) {
    this.cannotRenew = computed(
      () => !this.#hadBoth() && (this.expires() || holding().sessionUnlimited || holding().classUnlimited),
    );
  }

  /** Call this once the package's record is set. */
  start(expiryDate: string | null = null, renews = false): void {
    this.expires.set(Boolean(expiryDate));
    this.expiryDate.set(expiryDate);
    this.#hadBoth.set(false);
    this.#hadBoth.set(renews && this.cannotRenew());
    this.renews.set(renews);
  }

  /** The first day after the package, or null. */
  readonly chosenExpiry = computed(() => (this.expires() ? this.expiryDate() : null));
  readonly isOver = computed(() => this.expires() && !canExpireOn(this.expiryDate()));
}

/** Whether a package can expire on this day: tomorrow at the earliest. */
export const canExpireOn = (day: string | null | undefined): boolean => isFuture(parse(day));
export const EXPIRY_ERROR = 'Expiry date must be greater than today';
