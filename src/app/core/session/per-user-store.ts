import { inject } from '@angular/core';
import { StorageService } from './storage.service';

/**
 * A choice that everybody who uses this phone makes for themselves, and finds again when they come back. Its key belongs to
 * those that the end of a session keeps. Make it in a field.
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
