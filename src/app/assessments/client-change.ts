import { Injectable, inject } from '@angular/core';
import { type Observable, map, of, switchMap } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { type Write, WriteService } from '@core/data/write.service';
import { clientsState } from '@core/people/client-list.state';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';

/** Saves a client's gender or birthday, and updates the client's stored copies on the phone. */
@Injectable({ providedIn: 'root' })
export class ClientChange {
  readonly #clients = inject(ClientService);
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);
  readonly #writes = inject(WriteService);

  async save(
    client: ClientModel,
    values: Partial<ClientModel>,
    texts: Pick<Write, 'ok' | 'refused'>,
  ): Promise<ClientModel | null> {
    const saved = await this.#writes.runWrite({
      send: () =>
        this.#latest(client).pipe(
          switchMap(({ email, gender }) => this.#clients.save({ cid: client.id, email, gender, ...values })),
        ),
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

  /** The request has to include the email address and gender, which may have changed since the client was loaded. */
  #latest(client: ClientModel): Observable<ClientModel> {
    // Clients can only change their birthday with this request.
    if (this.#storage.isClientApp()) return of(client);
    const request = { client_id: client.id };
    return this.#clients
      .hapiGet(ClientModel.GET_CLIENT_INFO_REQUEST, request)
      .pipe(map((reply) => payloadOf<ClientModel>(reply)));
  }
}
