import { signal } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { ListState, clientSlice } from '@core/state/slice';

class ClientMethodState {
  /** The pages about the client's finances. The last one is that of the provider. */
  readonly tabs = signal<readonly { readonly key: string; readonly title: string }[]>([]);
  readonly isTabChange = signal(false);
  /** Which part of the provider's page is open. */
  readonly activeTab = signal<string | null>(null);
  /** What the provider says of the client, in a single row. */
  readonly setting = new ListState<ServerRecord>();
  /** The same of each provider, where the business has two. */
  readonly stripeSetting = signal<unknown>(null);
  readonly gocardlessSetting = signal<unknown>(null);

  /** Before another provider's page opens, so that it begins with its first tab and its own data. */
  clearSetting(): void {
    this.activeTab.set(null);
    this.setting.items.set([]);
    this.setting.isInit.set(false);
    this.setting.lastestUpdateTime.set(0);
  }
}

/** What the open client pays with. */
export const clientMethod = clientSlice(() => new ClientMethodState());
