import { HttpErrorResponse } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { type Observable, catchError, map } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { ClientModel as Client } from '@core/people/client.model';

/** The files shared with all clients, and those shared only with this one. */
export interface ClientSharedFiles {
  readonly shared_globally: readonly SharedDocumentModel[];
  readonly shared_individually: readonly SharedDocumentModel[];
}

const { API_REQUEST, ROTATE_ACTION, SHARE_ACTION } = SharedDocumentModel;

/** The business's documents and photos for its clients. */
@Injectable({ providedIn: 'root' })
export class ClientFilesService extends BaseDataService {
  readonly getClientFiles = (cid: string) => this.hapiGet(Client.FILES_REQUEST, { cid });
  readonly saveClientFile = (client_id: string, file: SharedDocumentModel, action?: string) =>
    this.hapiSet(Client.FILES_REQUEST, { client_id, ...changeOf(file, action) });
  readonly deleteClientFile = (id: string) => this.hapiDelete(Client.FILES_REQUEST, id);
  /** Attachments of a client's form, such as a signed waiver. */
  readonly getQuestionnairesFiles = (cid: string) => this.hapiGet(Client.FORM_FILES_REQUEST, { cid });
  readonly getMyFiles = () =>
    this.hapiGet(Client.MY_FILES).pipe(map((reply) => toSharedFiles(payloadOf(reply))));

  /** The business's own files. `save` and `delete` also work for clients' files. */
  readonly getAll = () => this.hapiGet(API_REQUEST);
  readonly save = (file: SharedDocumentModel, action?: string) =>
    this.hapiSet(API_REQUEST, changeOf(file, action));
  readonly delete = (id: string) => this.hapiDelete(API_REQUEST, id);

  /** `action` is the request code of the list to add the file to. */
  upload(action: string, file: File, clientId?: string): Observable<Reply> {
    const form = new FormData();
    form.append('files', file);
    if (clientId) form.append('client_id', clientId);
    return this.hapiUpload(action, form).pipe(
      catchError((error: unknown) => {
        if (!(error instanceof HttpErrorResponse && error.status === 401))
          this.toast.danger('File upload failed');
        throw error;
      }),
    );
  }
}

/** `changed` names the only field to save, as the others may be outdated. */
function changeOf(file: SharedDocumentModel, action?: string) {
  const { id: file_id, public_filename, is_shared } = file;
  const isRotated = action === ROTATE_ACTION;
  const changed = isRotated ? 'rotate' : action === SHARE_ACTION ? 'is_shared' : 'public_filename';
  return { file_id, public_filename, is_shared, rotate: isRotated && file.rotate, changed };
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
