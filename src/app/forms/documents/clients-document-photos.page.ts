/*
 * Connects a DocumentFolder to the client the page is on, with sharing enabled. The options are
 * functions that read the current client when they run, so one folder serves the page even if the
 * client changes, and each entry to the page makes the list load for that client.
 */
import { Component, inject } from '@angular/core';
import { ClientModel } from '@core/people/client.model';
import { hasMail } from '@core/people/reach';
import { ClientPage } from '@core/page/client-page';
import { markup } from '@core/records/markup';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { ClientFilesService } from '../client-files.service';
import { clientFiles } from '../forms.state';
import { DocumentFolder } from './document-folder';
import { DocumentFolderComponent } from './document-folder.component';

/** The business's files about one client. The client only sees those that are shared. */
@Component({
  selector: 'app-clients-document-photos',
  imports: [DocumentFolderComponent, PageHeaderComponent],
  template: `
    <app-page-header title="Uploads" [subtitle]="clientName()" [back]="back" />
    <app-document-folder [folder]="folder" [opensByRow]="false" text="No uploaded documents" />
  `,
})
export default class ClientsDocumentPhotosPage extends ClientPage {
  readonly #files = inject(ClientFilesService);

  protected readonly folder = new DocumentFolder({
    action: ClientModel.FILES_REQUEST,
    clientId: () => this.client().id,
    // Ties the list to the `clientFiles` slice of the page's state instead of leaving it to the
    // list alone.
    slice: () => this.state.of(clientFiles),
    load: () => this.#files.getClientFiles(this.client().id),
    // The folder calls `save` with just a file and an action, so the client's id is added here.
    save: (file, action) => this.#files.saveClientFile(this.client().id, file, action),
    remove: this.#files.deleteClientFile,
    // Evaluated at the time of sharing, so the name and the hint about the email address match the
    // client at that moment.
    shared: () => ({
      ok: markup`You have shared this file with ${this.clientName()}.`,
      notifiedText: hasMail(this.client())
        ? 'They can access it from their client area'
        : 'They need an email address to sign in and see it',
    }),
  });
  protected readonly back = (): unknown => this.navParams.goBack('/tabs/clients');

  protected onClientEnter(): Promise<void> {
    return this.folder.list.enter();
  }
}
