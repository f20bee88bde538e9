/*
 * Lets the user edit a file's name without its extension, then saves a renamed copy through the
 * function passed in. The name is split when the popup opens and joined again on saving. On
 * success it closes with the stored version of the file, which the opener puts in place of the old
 * row.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import type { Observable } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import type { Reply } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { splitName } from './file-name';
import { storedFile } from './stored-file';

/** Renames a file, but keeps its extension. */
@Component({
  selector: 'app-shared-document-edit-popup-component',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame title="Change file name" [answers]="answers">
      <app-field [hasError]="errors.has('name')">
        <textarea
          rows="3"
          maxlength="200"
          placeholder="Enter file name"
          aria-label="File name"
          [(ngModel)]="name"
          (ngModelChange)="errors.clear()"
        ></textarea>
      </app-field>
    </app-popup-frame>
  `,
})
export class SharedDocumentEditPopupComponent {
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly file: SharedDocumentModel }>();
  readonly file = input.required<SharedDocumentModel>();
  /**
   * Given by the opener, so the popup doesn't need to know which list or client the file belongs
   * to.
   */
  readonly send = input.required<(file: SharedDocumentModel) => Observable<Reply>>();

  /**
   * Splits the name once for both uses: the stem fills the field, and the extension is put back on
   * saving.
   */
  readonly #parts = computed(() => splitName(this.file().public_filename ?? ''));
  /**
   * Editable, but starts over from the stem if another file is passed in.
   */
  protected readonly name = linkedSignal(() => this.#parts().stem);
  protected readonly errors = new FieldErrors<'name'>();
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Back', act: () => this.handle.dismiss() },
    { text: 'Save', act: () => this.save(), isMain: true },
  ];

  protected async save(): Promise<void> {
    // Collapses line breaks and repeated spaces, so "Meal \n plan " becomes "Meal plan". A name of
    // spaces alone ends up empty and is refused.
    const name = this.name().replace(/\s+/g, ' ').trim();
    if (!this.errors.require({ name }, ['name'])) return this.#toast.danger('Enter a file name');
    const { extension } = this.#parts();
    // With the name "Plan" and the extension "pdf" this gives "Plan.pdf". Without an extension no
    // dot is added, so the name isn't left ending in one.
    const public_filename = extension ? `${name}.${extension}` : name;
    // A copy, so the list behind the popup keeps the old name if the save fails.
    const file = new SharedDocumentModel({ ...this.file(), public_filename });
    const saved = await this.#writes.runWrite({
      send: () => this.send()(file),
      ok: 'File name has been successfully changed',
      refused: MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE,
    });
    // A failed save leaves the popup open with the typed name. The result carries the file, so the
    // opener can update one row without reloading.
    if (saved) await this.handle.dismiss({ dismissed: true, file: storedFile(file, saved) });
  }
}
