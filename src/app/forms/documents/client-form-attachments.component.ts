/*
 * Sets up a DocumentFolder for one client's form attachments and shows it without a sharing
 * action, as no `shared` option is given. The list is loaded once, when the component starts, so
 * whoever uses it has to create a new one for another client.
 */
import { Component, type OnInit, inject, input } from '@angular/core';
import { ClientModel } from '@core/people/client.model';
import { ClientFilesService } from '../client-files.service';
import { DocumentFolder } from './document-folder';
import { DocumentFolderComponent } from './document-folder.component';

/** Attachments of a client's form, such as a signed waiver. Clients can't see them. */
@Component({
  selector: 'app-client-form-attachments-component',
  imports: [DocumentFolderComponent],
  template: `
    <app-document-folder
      [folder]="folder"
      [opensByRow]="false"
      picture="assets/img/client_invoices_empty.svg"
      text="No files uploaded"
    />
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      min-height: 0;
    }
  `,
})
export class ClientFormAttachmentsComponent implements OnInit {
  readonly #files = inject(ClientFilesService);

  readonly clientId = input.required<string>();

  protected readonly folder = new DocumentFolder({
    action: ClientModel.FORM_FILES_REQUEST,
    // Read through a function because the required input has no value yet while fields are
    // initialised; reading it there would throw.
    clientId: () => this.clientId(),
    load: () => this.#files.getQuestionnairesFiles(this.clientId()),
    save: this.#files.save,
    remove: this.#files.delete,
    isGlobal: true,
    removal: 'Delete',
  });

  /**
   * The first hook in which the required input can be read, and the load needs the client's id.
   */
  ngOnInit(): void {
    void this.folder.list.enter();
  }
}
