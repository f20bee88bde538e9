import { Injectable } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { ClientModel } from '@core/people/client.model';
import { now } from '@core/records/clock';
import { type ClientReport, clientReport } from './client-report';
import { clientSummary } from './finances.state';

/** Keeps the report about a client fresh for all pages that show some of it. */
@Injectable({ providedIn: 'root' })
export class ClientReportService extends BaseDataService {
  #newest?: symbol;

  readonly getSummary = (id: string) => this.hapiGet(ClientModel.SUMMARY_REQUEST, { summary_client_id: id });

  async read(clientId: string): Promise<ClientReport> {
    const sent = payloadOf<ServerRecord>(await lastValueFrom(this.getSummary(clientId)));
    return clientReport(sent, this.state.globalState.currencySign());
  }

  /** Loads it into the state of the client who is open. It rejects when the report can't be read. */
  async load(clientId: string): Promise<void> {
    const summary = this.state.of(clientSummary);
    const run = (this.#newest = Symbol());
    const mark = summary.lastestUpdateTime();
    const report = await this.read(clientId);
    if (this.#newest !== run) return;
    summary.report.set(report);
    // What was marked stale on the way may have changed after the service had answered.
    if (summary.lastestUpdateTime() === mark) summary.lastestUpdateTime.set(now());
    summary.isInit.set(true);
  }
}
