import { signal } from '@angular/core';
import { BaseState, clientSlice, markStale } from '@core/state/slice';
import type { ClientReport } from './client-report';

class ClientSummaryState extends BaseState {
  override readonly report = signal<ClientReport>({});
  readonly activeTab = signal<string | null>(null);
}

/** What the open client has paid, owes and has done. */
export const clientSummary = clientSlice(() => new ClientSummaryState(), { money: markStale });
