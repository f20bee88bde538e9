import { signal } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { ListState, clientSlice } from '@core/state/slice';

class ClientMethodState {
  /** Tabs of the client's finances. The last one is the provider's. */
  readonly tabs = signal<readonly { readonly key: string; readonly title: string }[]>([]);
  readonly isTabChange = signal(false);
  /** The open tab on the provider's page. */
  readonly activeTab = signal<string | null>(null);
  /** The client's record at the provider, in a single row. */
  readonly setting = new ListState<ServerRecord>();
  /** The client's record at each provider, if the business uses both. */
  readonly stripeSetting = signal<unknown>(null);
  readonly gocardlessSetting = signal<unknown>(null);

  /** Call this before opening another provider's page, so that it starts with its first tab and its own data. */
  clearSetting(): void {
    this.activeTab.set(null);
    this.setting.items.set([]);
    this.setting.isInit.set(false);
    this.setting.lastestUpdateTime.set(0);
  }
}

/** The payment method of the open client. */
export const clientMethod = clientSlice(() => new ClientMethodState());
