/*
 * Lists files and opens a menu for the one that was tapped, with the same row repeated as the
 * menu's heading. The actions come from the parent as a function of the file and are worked out
 * when the menu opens. One heading template serves all rows, so the tapped file has to be stored
 * before the menu is opened.
 */
import { Component, type TemplateRef, inject, input, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { ellipsisVertical } from 'ionicons/icons';
import { SharedDocumentModel } from '@core/people/client-document.model';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { DocumentRowComponent } from './document-row.component';

addIcons({ ellipsisVertical });

/** A list of files with an action menu each. */
@Component({
  selector: 'app-document-list',
  imports: [DocumentRowComponent, IonIcon],
  template: `
    @for (file of files(); track file.id) {
      <div class="row">
        <app-document-row [file]="file" />
        <button
          type="button"
          class="icon-button"
          [class.row-opener]="opensByRow()"
          [attr.aria-label]="'Actions for ' + file.public_filename"
          (click)="open(file)"
        >
          <ion-icon name="ellipsis-vertical" />
        </button>
      </div>
    }
    <ng-template #head>
      <div class="row"><app-document-row [file]="chosen()" /></div>
    </ng-template>
  `,
  styles: `
    :host {
      display: block;
    }

    .row {
      min-height: 72px;
    }
  `,
})
export class DocumentListComponent {
  readonly #menu = inject(ActionMenuService);

  readonly files = input.required<readonly SharedDocumentModel[]>();
  /**
   * Called on opening, not on drawing, so the menu reflects the file's state at the time of the
   * tap.
   */
  readonly actions = input.required<(file: SharedDocumentModel) => readonly MenuAction[]>();
  /** A tap anywhere on a row opens its menu, not only on the dots. */
  readonly opensByRow = input(true);

  /**
   * Starts with a blank file so that the heading template has a valid value to read before the
   * first tap.
   */
  protected readonly chosen = signal(new SharedDocumentModel());
  protected readonly head = viewChild.required<TemplateRef<unknown>>('head');

  protected open(file: SharedDocumentModel): void {
    // Must come before opening, or the heading could show the file chosen previously.
    this.chosen.set(file);
    void this.#menu.open(this.head(), this.actions()(file));
  }
}
