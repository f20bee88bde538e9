import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';

interface MessengerPlugin {
  registerIdentifiedUser(user: { userId: string; email: string }): Promise<void>;
  setUserHash(options: { hmac: string }): Promise<void>;
  displayMessenger(): Promise<void>;
  logout(): Promise<void>;
}

/** The customer-support chat. It exists inside the phone app only; elsewhere every call does nothing. */
@Injectable({ providedIn: 'root' })
export class SupportMessenger {
  readonly #plugin = registerPlugin<MessengerPlugin>('Intercom');

  async register(user: { userId: string; email: string }, hmac: string): Promise<void> {
    if (!this.#isThere) return;
    await this.#plugin.setUserHash({ hmac });
    await this.#plugin.registerIdentifiedUser(user);
  }

  async open(): Promise<void> {
    if (this.#isThere) await this.#plugin.displayMessenger();
  }

  async logout(): Promise<void> {
    if (this.#isThere) await this.#plugin.logout();
  }

  get #isThere(): boolean {
    return Capacitor.isPluginAvailable('Intercom');
  }
}
