/*
 * Defines the state kept for the open client's summary: a report and the active tab, which is null
 * until one is set.
 */
import { signal } from '@angular/core';
import { BaseState, clientSlice, markStale } from '@core/state/slice';
import type { ClientReport } from './client-report';

class ClientSummaryState extends BaseState {
  /**
   * Empty at first, so readers have to cope with missing amounts, as `balanceTiles` does.
   */
  override readonly report = signal<ClientReport>({});
  readonly activeTab = signal<string | null>(null);
}

/** The summary of the open client. */
export const clientSummary = clientSlice(() => new ClientSummaryState(), { money: markStale });
