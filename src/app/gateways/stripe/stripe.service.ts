import { Injectable } from '@angular/core';
import { loadScript } from '@core/device/load-script';
import { environment } from '@environment';

/** What the forms use of the provider's script. */
export interface Stripe {
  elements(): { create(kind: 'card', options: object): CardElement };
  createToken(card: CardElement): Promise<{ token?: { id: string }; error?: { message?: string } }>;
}

/** The provider's own field: the card's number never reaches the app. */
export interface CardElement {
  mount(place: HTMLElement): void;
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
