/*
 * Shows the files shared with all clients as a folder below a page header. The page keeps no list
 * itself: it gives a `DocumentFolder` the state slice and the service's functions, and the
 * template passes that folder on. Entering the page starts the list.
 */
import { Component, inject } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';
import { ClientFilesService } from '../client-files.service';
import { sharedDocuments } from '../forms.state';
import { DocumentFolder } from './document-folder';
import { DocumentFolderComponent } from './document-folder.component';

/** The files that the business can share with all clients. */
@Component({
  selector: 'app-setting-shared-documents',
  imports: [DocumentFolderComponent, PageHeaderComponent],
  template: `
    <app-page-header title="Shared Items" [back]="back" />
    <app-document-folder [folder]="folder" text="No shared items" />
  `,
})
export default class SettingSharedDocumentsPage extends BasePage {
  readonly #files = inject(ClientFilesService);
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);

  /**
   * Must stay below the injected services, as `#files` is read at once. Its functions are passed
   * without their object, so they can't rely on being called on the service.
   */
  protected readonly folder = new DocumentFolder({
    action: SharedDocumentModel.API_REQUEST,
    // A function, so the state is looked up when the folder asks for it.
    slice: () => this.#state.of(sharedDocuments),
    load: this.#files.getAll,
    save: this.#files.save,
    remove: this.#files.delete,
    isGlobal: true,
    isViewAfter: true,
    shared: () => ({
      ok: 'You have shared this file with all of your clients.',
      notifiedText: 'They can access it from their client area',
    }),
  });
  protected readonly back = (): unknown => this.#nav.navigateBack('/setting-menu');

  ngOnEnter(): Promise<void> {
    return this.folder.list.enter();
  }
}
