import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { GatewayRequests } from '../gateway-requests';
import { LazyForms } from '../lazy-forms.service';
import type { ContractClient } from './debitsuccess-contract.component';

/** Contracts of clients' direct debits. */
@Injectable({ providedIn: 'root' })
export class DebitContracts {
  readonly #forms = inject(LazyForms);
  readonly #loader = inject(LoaderService);
  readonly #requests = inject(GatewayRequests);
  readonly #writes = inject(WriteService);

  /** Offers to email the client the contract of a new direct debit, if there is one. */
  async offer(client: ContractClient): Promise<void> {
    const read = async () =>
      rowsOf<{ readonly id: string }>(
        await lastValueFrom(this.#requests.getClientDebitsuccessContract(client.id ?? '')),
      );
    const contracts = await this.#loader.during(read).catch(() => []);
    if (!contracts.length) return;
    const load = async () =>
      (await import('./debitsuccess-contract.component')).PaymentGatewayDebitsuccessContractComponent;
    const send = () =>
      this.#writes.runWrite({
        send: () => this.#requests.hapiSet(Gateway.EMAIL_CONTRACT_REQUEST, { client_id: client.id }),
        ok: 'Email has been sent',
        refused: 'Sorry, something went wrong.',
        ignoresServiceText: true,
      });
    await this.#forms.open(load, { client, contracts, send });
  }
}
