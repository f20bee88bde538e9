import { Injectable } from '@angular/core';
import { environment } from '@environment';
import { loadScript } from '../load-script';

/** What the forms use of the provider's script. */
export interface Stripe {
  elements(): { create(part: CardPart, options: object): CardElement };
  /** Takes one part of the card, and knows the others. */
  createToken(card: CardElement): Promise<{ token?: CardToken; error?: { message?: string } }>;
}

export type CardPart = 'cardNumber' | 'cardExpiry' | 'cardCvc';

/** Stands for a card that was typed, and can be used once. */
export interface CardToken {
  readonly id: string;
  readonly card?: { readonly last4: string; readonly exp_month: number; readonly exp_year: number };
}

/** One of the provider's own fields: the card's number never reaches the app. */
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
  /** The provider's object for a business's key. Rejects when the script doesn't come; the next call asks for it again. */
  async setPublishableKey(publicKey: string, options?: object): Promise<Stripe> {
    if (!window.Stripe) await loadScript(environment.STRIPE_SCRIPT_URL);
    if (!window.Stripe) throw new Error('The card script has brought nothing');
    return new window.Stripe(publicKey, options);
  }
}
