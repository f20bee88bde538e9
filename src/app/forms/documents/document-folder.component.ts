/*
 * Draws a DocumentFolder: its list in a frame with an upload button, the upload rules and a row
 * per file. It keeps no state of its own, as rows, actions and uploads all come from the folder
 * passed in. The owner of the folder has to start the loading, since nothing here does.
 */
import { Component, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { cloudUploadOutline } from 'ionicons/icons';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import type { DocumentFolder } from './document-folder';
import { DocumentListComponent } from './document-list.component';

// Registers the icon under the name "cloud-upload-outline", which the template uses; without this
// the button would have no icon.
addIcons({ cloudUploadOutline });

/** Shows the files of a `DocumentFolder`. */
@Component({
  selector: 'app-document-folder',
  imports: [DocumentListComponent, ListFrameComponent],
  template: `
    @let shown = folder();
    <app-list-frame
      [list]="shown.list"
      [text]="text()"
      [picture]="picture()"
      action="Upload File"
      icon="cloud-upload-outline"
      (add)="shown.upload()"
    >
      <p class="allowed">
        Allowed files: jpg, jpeg, png, gif, pdf, doc, docx, ppt, pptx, pps, ppsx, odt, xls, xlsx, txt, rtf.
        File size limit is 30Mb.
      </p>
      <app-document-list [files]="shown.list.rows()" [actions]="shown.actions" [opensByRow]="opensByRow()" />
    </app-list-frame>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      min-height: 0;
    }

    .allowed {
      padding: 8px var(--side);
      color: var(--text-2);
      font-size: 13px;
      line-height: 18px;
    }
  `,
})
export class DocumentFolderComponent {
  readonly folder = input.required<DocumentFolder>();
  readonly text = input.required<string>();
  readonly picture = input('assets/img/client_assessment_history_empty.svg');
  /**
   * Handed on to the list of files: false means that just the dots open a row's menu.
   */
  readonly opensByRow = input(true);
}
