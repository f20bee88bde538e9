import { inject } from '@angular/core';
import { StorageService } from './storage.service';

/**
 * Remembers a user's choice, such as a filter, on this device. Other users of the device have their own. Add
 * its key to those that are kept after signing out, and create it in a field initialiser.
 */
export class PerUserStore<T> {
  readonly #storage = inject(StorageService);

  constructor(private readonly key: string) {}

  get(): T | undefined {
    return this.#all()[this.#userId];
  }

  set(choice: T): void {
    this.#storage.setNativeStorage(this.key, { ...this.#all(), [this.#userId]: choice });
  }

  #all(): Readonly<Record<string, T | undefined>> {
    const all = this.#storage.getNativeStorage(this.key);
    return typeof all === 'object' ? ((all ?? {}) as Readonly<Record<string, T | undefined>>) : {};
  }

  get #userId(): string {
    const user = this.#storage.getUser();
    const clientId = this.#storage.isClientApp() && user.client_id;
    return clientId || user.ownTrainerId || '';
  }
}
