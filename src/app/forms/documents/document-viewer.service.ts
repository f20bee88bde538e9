/*
 * Supplies the view and download actions that the file menus have in common. Photos open in a
 * preview popup, while other files are downloaded and then opened. It keeps no state about files,
 * so a single instance serves every list.
 */
import { Injectable, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { downloadOutline, eyeOutline } from 'ionicons/icons';
import { DownloadService } from '@core/device/download.service';
import { ModalService } from '@core/feedback/modal.service';
import type { SharedDocumentModel } from '@core/people/client-document.model';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import { SharedDocumentPreviewPopupComponent } from './preview-popup.component';

addIcons({ downloadOutline, eyeOutline });

/** The actions for everybody who can see a file. */
@Injectable({ providedIn: 'root' })
export class DocumentViewer {
  readonly #downloads = inject(DownloadService);
  readonly #modal = inject(ModalService);

  /** `isViewAfter` opens the file after the download, on phones only. */
  actions(
    file: SharedDocumentModel,
    isViewAfter: boolean,
  ): readonly [view: MenuAction, download: MenuAction] {
    // Callers pick these apart by position, so the order must stay view first, then download.
    return [
      { text: 'View', icon: 'eye-outline', act: () => this.onView(file) },
      {
        text: 'Download',
        icon: 'download-outline',
        act: () => this.#downloads.download(file, isViewAfter),
      },
    ];
  }

  /**
   * For files other than photos, viewing is a download that asks for opening, whatever
   * `isViewAfter` was for the menu.
   */
  async onView(file: SharedDocumentModel): Promise<void> {
    if (file.isPhoto)
      await this.#modal.openModal(SharedDocumentPreviewPopupComponent, { file }, 'modal-popup');
    else await this.#downloads.download(file, true);
  }
}
