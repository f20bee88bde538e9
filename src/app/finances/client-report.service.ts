import { Injectable } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { ClientModel } from '@core/people/client.model';
import { now } from '@core/records/clock';
import { type ClientReport, clientReport } from './client-report';
import { clientSummary } from './finances.state';

/** Loads a client's report. Several pages show parts of it. */
@Injectable({ providedIn: 'root' })
export class ClientReportService extends BaseDataService {
  #newest?: symbol;

  readonly getSummary = (id: string) => this.hapiGet(ClientModel.SUMMARY_REQUEST, { summary_client_id: id });

  async read(clientId: string): Promise<ClientReport> {
    const sent = payloadOf<ServerRecord>(await lastValueFrom(this.getSummary(clientId)));
    return clientReport(sent, this.state.globalState.currencySign());
  }

  /** Loads the report into the state of the open client. Rejects if loading fails. */
  async load(clientId: string): Promise<void> {
    const summary = this.state.of(clientSummary);
    const run = (this.#newest = Symbol());
    const startMark = summary.lastestUpdateTime();
    const report = await this.read(clientId);
    if (this.#newest !== run) return;
    summary.report.set(report);
    // If the report was marked as stale while loading, it may be out of date already: keep the mark.
    if (summary.lastestUpdateTime() === startMark) summary.lastestUpdateTime.set(now());
    summary.isInit.set(true);
  }
}
