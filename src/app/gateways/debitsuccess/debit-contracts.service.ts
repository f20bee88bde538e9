import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { GatewayRequests } from '../gateway-requests';
import { LateForms } from '../late-forms.service';
import type { ContractClient } from './debitsuccess-contract.component';

/** The contracts of clients' direct debits. */
@Injectable({ providedIn: 'root' })
export class DebitContracts {
  readonly #forms = inject(LateForms);
  readonly #loader = inject(LoaderService);
  readonly #requests = inject(GatewayRequests);
  readonly #writes = inject(WriteService);

  /** After a direct debit was set up: offers to send the client its contract, if there is one. */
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
