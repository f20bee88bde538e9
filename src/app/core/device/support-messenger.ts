import { Injectable, inject } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { PushPlugin } from './push-plugin';

interface MessengerPlugin {
  registerIdentifiedUser(user: { userId: string; email: string }): Promise<void>;
  setUserHash(options: { hmac: string }): Promise<void>;
  displayMessenger(): Promise<void>;
  logout(): Promise<void>;
}

const Messenger = registerPlugin<MessengerPlugin>('Intercom');

/** The customer support chat. It only exists in the phone app; elsewhere, these methods do nothing. */
@Injectable({ providedIn: 'root' })
export class SupportMessenger {
  readonly #push = inject(PushPlugin);

  async register(user: { userId: string; email: string }, hmac: string): Promise<void> {
    if (!this.isAvailable) return;
    await Messenger.setUserHash({ hmac });
    await Messenger.registerIdentifiedUser(user);
  }

  /**
   * Replies from support arrive as push notifications too. The chat gets the phone's token when the phone
   * registers.
   */
  async registerForPush(): Promise<void> {
    if (this.isAvailable) await this.#push.register();
  }

  async open(): Promise<void> {
    if (this.isAvailable) await Messenger.displayMessenger();
  }

  async logout(): Promise<void> {
    if (this.isAvailable) await Messenger.logout();
  }

  get isAvailable(): boolean {
    return Capacitor.isPluginAvailable('Intercom');
  }
}
