import { Component, computed, input, linkedSignal } from '@angular/core';

/** Currencies that several countries share. Their codes don't start with the code of a country. */
const SHARED_CURRENCIES = /^(?:an|x[a-z])/;

/** The flag of a country, or of the country or union that a currency belongs to. */
@Component({
  selector: 'app-flag',
  template: `
    @if (address(); as source) {
      <img [class]="classes()" [src]="source" alt="" width="32" height="24" (error)="address.set(null)" />
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      flex: none;
      width: 32px;
      height: 24px;
      overflow: hidden;
      border-radius: 5px;
      background: var(--fill);
    }

    :host::after {
      position: absolute;
      inset: 0;
      border: 1px solid rgb(0 0 0 / 10%);
      border-radius: inherit;
      content: '';
    }

    img {
      display: block;
    }
  `,
})
export class FlagComponent {
  /** Two-letter ISO code. */
  readonly country = input<string | null>();
  readonly currency = input<string | null>();

  readonly #code = computed(() => (this.country() || this.currency() || '').toLowerCase());
  protected readonly classes = computed(() => `${this.country() ? 'flag-iso' : 'flag'} flag-${this.#code()}`);
  /** Null if there is no such picture. */
  protected readonly address = linkedSignal<string | null>(() => {
    const code = this.#code();
    const isShared = !this.country() && SHARED_CURRENCIES.test(code);
    return code && !isShared ? `assets/flags/${code.slice(0, 2)}.svg` : null;
  });
}
