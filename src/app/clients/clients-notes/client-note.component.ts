/*
 * Shows one note in a modal form and closes with the stored note once the save succeeds. The form
 * works on a copy held by the edited form, which also guards against leaving, while the merge
 * service sends the text and can re-read the stored note first if it already has an id. A missing
 * text or a failed save leaves the modal open with what was typed. The caller gets a result to put
 * in its list, so it needn't load the list again unless the id is missing.
 */
import { Component, inject, input } from '@angular/core';
import { MergeService, findIn } from '@core/data/merge.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { ClientRecordService } from '../client-record.service';
import { ClientNoteModel } from './client-note.model';

interface SavedNote {
  readonly dismissed: true;
  /** The stored note. It has no id if the service didn't return one. */
  readonly note: ClientNoteModel;
}

/** Adds or edits a note about a client. */
@Component({
  selector: 'app-client-note-component',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="(note().id ? 'Edit' : 'New') + ' note'" [mayLeave]="edited.mayLeave">
      <app-field label="Date">
        <app-date-control controlId="note-date" [(model)]="form.created_date" />
      </app-field>
      <app-field [hasError]="errors.has('note_body')">
        <textarea
          rows="4"
          placeholder="Write your note here…"
          aria-label="Note"
          [(ngModel)]="form.note_body"
          (ngModelChange)="errors.clear()"
        ></textarea>
      </app-field>
      <app-save-footer slot="foot" [save]="onSave" />
    </app-modal-frame>
  `,
  styles: `
    /* Starts with four lines and grows. */
    textarea {
      min-height: 96px;
    }
  `,
})
export class ClientNoteComponent {
  readonly #merges = inject(MergeService);
  readonly #records = inject(ClientRecordService);
  readonly #toast = inject(ToastService);

  readonly handle = injectModal<SavedNote>();
  readonly note = input(new ClientNoteModel());
  readonly clientId = input.required<string>();

  protected readonly edited = new EditedForm('note', {
    // Copies the note, so typing never changes the row in the caller's list. A missing or empty
    // date becomes today, while an existing date is kept.
    opened: () =>
      new ClientNoteModel({ ...this.note(), created_date: this.note().created_date || toDay(now()) }),
    // Ties the edited form to one client and one note. For client "12", note "7" gives "12/7" and
    // a new note gives "12/", so new notes for different clients stay apart.
    recordId: () => `${this.clientId()}/${this.note().id ?? ''}`,
    save: () => this.onSave(),
  });
  protected readonly form = fields(this.edited.form);
  protected readonly errors = new FieldErrors<'note_body'>();

  protected readonly onSave = async (): Promise<void> => {
    const note = this.edited.form();
    // Runs before anything is sent. The error marks the field until the user types again, which
    // clears it in the template.
    if (!this.errors.require(note, ['note_body'])) {
      this.#toast.danger('Please enter a note');
      return;
    }
    // The id decides between adding and editing. Without one there is no stored note to read and
    // compare with, so read is false and the messages say "added" instead of "updated".
    const { id } = note;
    const saved = await this.#merges.save({
      form: this.edited,
      opened: this.edited.opened(),
      typed: note,
      read:
        id !== undefined &&
        (() => findIn(this.#records.getNotes(this.clientId()), ClientNoteModel, id, 'note')),
      send: (merged) => this.#records.saveNote(merged, this.clientId()),
      names: { note_body: 'Note', created_date: 'Date' },
      adds: id ? undefined : 'note',
      ok: `Note ${id ? 'updated' : 'added'}`,
      refused: 'Unable to save note',
      ignoresServiceText: true,
    });
    // Nothing was stored, so the modal stays open and keeps the typed text.
    if (!saved) return;
    // The service's own copy is preferred because it can carry the id of a new note. Without it,
    // the record that was saved is used, which for a new note has no id.
    const stored = (saved.payload['new_note'] as object | undefined) ?? saved.record;
    await this.handle.dismiss({ dismissed: true, note: new ClientNoteModel(stored) });
  };
}
