import { Injectable } from '@angular/core';
import { environment } from '@environment';
import { loadScript } from '../load-script';

/** The parts of the provider's script that the app uses. */
export interface Stripe {
  elements(): { create(part: CardPart, options: object): CardElement };
  /** Pass any of the card's fields. The script finds the others. */
  createToken(card: CardElement): Promise<{ token?: CardToken; error?: { message?: string } }>;
}

export type CardPart = 'cardNumber' | 'cardExpiry' | 'cardCvc';

/** Represents an entered card. It can be used only once. */
export interface CardToken {
  readonly id: string;
  readonly card?: { readonly last4: string; readonly exp_month: number; readonly exp_year: number };
}

/** A card field in the provider's own frame, so that the app never sees the card number. */
export interface CardElement {
  mount(place: HTMLElement): void;
  update(options: object): void;
  on(event: 'change', listener: (change: { error?: { message?: string } }) => void): void;
  destroy(): void;
}

declare global {
  interface Window {
    Stripe?: new (publicKey: string, options?: object) => Stripe;
  }
}

@Injectable({ providedIn: 'root' })
export class StripeService {
  /** Loads the provider's script and sets the business's key. Rejects on failure, and tries again on the next call. */
  async setPublishableKey(publicKey: string, options?: object): Promise<Stripe> {
    if (!window.Stripe) await loadScript(environment.STRIPE_SCRIPT_URL);
    if (!window.Stripe) throw new Error('The card script has loaded without window.Stripe');
    return new window.Stripe(publicKey, options);
  }
}
