import { Injectable } from '@angular/core';
import { map } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { ClientModel as Client } from '@core/people/client.model';

/** What the client's documents page shows: the files shared with all clients, and those shared with this one. */
export interface ClientSharedFiles {
  readonly shared_globally: readonly SharedDocumentModel[];
  readonly shared_individually: readonly SharedDocumentModel[];
}

/** The documents and photos that a business keeps for its clients. */
@Injectable({ providedIn: 'root' })
export class ClientFilesService extends BaseDataService {
  readonly getClientFiles = (cid: string) => this.hapiGet(Client.FILES_REQUEST, { cid });
  readonly saveClientFile = (client_id: string, file: SharedDocumentModel, action?: string) => {
    const { id: file_id, public_filename, is_shared } = file;
    const rotate = action === SharedDocumentModel.ROTATE_ACTION && file.rotate;
    return this.hapiSet(Client.FILES_REQUEST, { client_id, file_id, public_filename, is_shared, rotate });
  };
  readonly deleteClientFile = (id: string) => this.hapiDelete(Client.FILES_REQUEST, id);
  readonly getMyFiles = () =>
    this.hapiGet(Client.MY_FILES).pipe(map((reply) => toSharedFiles(payloadOf(reply))));
}

function toSharedFiles(payload: ServerRecord): ClientSharedFiles {
  const toDocuments = (list: unknown) =>
    Array.isArray(list) ? list.map((file: object) => new SharedDocumentModel(file)) : [];
  return {
    ...payload,
    shared_globally: toDocuments(payload['shared_globally']),
    shared_individually: toDocuments(payload['shared_individually']),
  };
}
