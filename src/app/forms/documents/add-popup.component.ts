/*
 * Takes a file that was already picked, lets the user change its name and sends it to the list
 * given by the request code. The name is tidied and checked first, then the file is rebuilt with
 * its final name and type before the upload. The popup closes with a result after a successful
 * upload, which tells the opener to refresh its list.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { getFileSize } from '@core/records/numbers';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { ClientFilesService } from '../client-files.service';
import { acceptedType, openableName } from './file-name';

/** Asks for the name of the chosen file, then uploads it. */
@Component({
  selector: 'app-shared-document-add-popup-component',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame title="Upload File" [answers]="answers">
      <app-field label="File name" [hasError]="errors.has('name')">
        <textarea
          rows="1"
          maxlength="200"
          placeholder="Enter file name"
          [(ngModel)]="name"
          (ngModelChange)="errors.clear()"
        ></textarea>
      </app-field>
      <app-field label="File size" [isShort]="true">{{ size() }}</app-field>
    </app-popup-frame>
  `,
})
export class SharedDocumentAddPopupComponent {
  readonly #files = inject(ClientFilesService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly file: File }>();
  readonly file = input.required<File>();
  /** The request code of the list to add the file to. */
  readonly action = input.required<string>();
  /**
   * Passed on as it is; when absent, the upload is sent without a client.
   */
  readonly clientId = input<string>();
  /** Files in this list can be shared with clients. */
  readonly isShareable = input(false);

  /**
   * Starts as the picked file's own name and can be edited. It would start over if another file
   * were passed in.
   */
  protected readonly name = linkedSignal(() => this.file().name);
  protected readonly size = computed(() => getFileSize(this.file().size));
  protected readonly errors = new FieldErrors<'name'>();
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Back', act: () => this.handle.dismiss() },
    { text: 'Save', act: () => this.save(), isMain: true },
  ];

  protected async save(): Promise<void> {
    // Turns each run of spaces, tabs and line breaks into one space, as a textarea accepts all of
    // them. For example, "  waiver   2 " becomes "waiver 2", and a name of spaces alone becomes
    // empty and is refused below.
    const name = this.name().replace(/\s+/g, ' ').trim();
    if (!this.errors.require({ name }, ['name'])) return this.#toast.danger('Enter a file name');
    const picked = this.file();
    const type = acceptedType(picked.name, picked.type) ?? '';
    // A File's name can't be changed, so a new one is made around the same content. The type is
    // worked out from the picked name, not the typed one, so renaming can't change what the file
    // counts as.
    const file = new File([picked], openableName(name, type), { type });
    const saved = await this.#writes.runWrite({
      send: () => this.#files.upload(this.action(), file, this.clientId()),
      adds: 'file',
      rule: 'result',
      ok: `File uploaded successfully${this.isShareable() ? '. Clients will see it once you share it.' : ''}`,
      refused: 'File upload failed',
    });
    // After a failure the popup stays open with the typed name, so the user can try again.
    if (saved) await this.handle.dismiss({ dismissed: true, file });
  }
}
