import { Injectable, inject } from '@angular/core';
import { type Write, WriteService } from '@core/data/write.service';
import { clientsState } from '@core/people/client-list.state';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { StateService } from '@core/state/state.service';

/** Saves a client's gender or birthday, and updates the client's stored copies on the phone. */
@Injectable({ providedIn: 'root' })
export class ClientChange {
  readonly #clients = inject(ClientService);
  readonly #state = inject(StateService);
  readonly #writes = inject(WriteService);

  async save(
    client: ClientModel,
    values: Partial<ClientModel>,
    texts: Pick<Write, 'ok' | 'refused'>,
  ): Promise<ClientModel | null> {
    const saved = await this.#writes.runWrite({
      send: () => this.#clients.save({ cid: client.id, ...values, email: client.email }),
      rule: ({ new_client }) => Boolean(new_client),
      ...texts,
    });
    if (!saved) return null;
    const changed = new ClientModel({ ...client, ...(saved['new_client'] as object) });
    await this.#clients.updateInStorage(changed);
    const { currentItem } = this.#state.of(clientsState);
    if (currentItem()?.id === changed.id) currentItem.set(this.#clients.setClientPaymentInfo(changed));
    return changed;
  }
}
