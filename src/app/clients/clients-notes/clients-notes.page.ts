/*
 * Lists a client's notes in pages and lets staff add, edit, remove and restore them. Each change
 * goes to the service first and is then applied to the loaded rows, so the list rarely has to load
 * again. A removed note stays in the list as a row marked isDeleted, and every reload puts such
 * rows back because the service's reply may no longer hold them. The marks last until the page is
 * next entered, when those rows are dropped.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline, ellipsisVertical, trashOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { DateFormats } from '@core/constants/date-formats';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { ModalService } from '@core/feedback/modal.service';
import { ClientPage } from '@core/page/client-page';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { MoreTextComponent } from '@core/ui/more-text/more-text.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { ClientRecordService } from '../client-record.service';
import { ClientNoteComponent } from './client-note.component';
import { ClientNoteModel } from './client-note.model';

addIcons({ createOutline, ellipsisVertical, trashOutline });

/** The staff's notes about a client. */
@Component({
  selector: 'app-clients-notes',
  imports: [DateTimePipe, IonIcon, ListFrameComponent, MoreTextComponent, PageHeaderComponent],
  templateUrl: './clients-notes.page.html',
  styleUrl: './clients-notes.page.css',
})
export default class ClientsNotesPage extends ClientPage {
  readonly #records = inject(ClientRecordService);
  readonly #dates = inject(DateTimePipe);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);

  protected readonly day = DateFormats.FULL_DATE_PIPE;
  /**
   * Every load passes through #withRemoved, so a reload can't take away a note that the user may
   * still want to restore.
   */
  protected readonly list = new PagedList<ClientNoteModel>({
    load: () =>
      this.#records.getNotes(this.client().id).pipe(map((reply) => this.#withRemoved(rowsOf(reply)))),
    dependsOn: () => this.client().id,
  });
  protected readonly onBack = (): unknown => this.navParams.goBack('/tabs/clients');

  protected async onClientEnter(): Promise<void> {
    // Has to come before enter(). Otherwise a load started there would find the marked rows and
    // carry them into the new visit.
    for (const note of this.list.found()) if (note.isDeleted) this.list.dropRow(note);
    await this.list.enter();
  }

  /** Keeps notes that were just removed, which can still be restored, when the list reloads. */
  #withRemoved(rows: readonly object[]): readonly ClientNoteModel[] {
    const notes = rows.map((row) => new ClientNoteModel(row));
    // Puts each removed note back at its old position. With A, removed B and C on screen and a
    // reply of A and C, B has index 1 and goes between them. Going from top to bottom matters,
    // since earlier removed notes are then already back and the later positions fit. If the reply
    // is shorter than the index, splice adds the note at the end. The id check prevents a
    // duplicate when the reply still holds the note.
    for (const [index, note] of this.list.found().entries())
      if (note.isDeleted && !notes.some(({ id }) => id === note.id)) notes.splice(index, 0, note);
    return notes;
  }

  protected async openNote(note?: ClientNoteModel): Promise<void> {
    // Kept from before the modal opens, because the current client can change while it is open.
    const clientId = this.client().id;
    const result = await this.#modal.openModal(ClientNoteComponent, { note, clientId });
    // There is no result if the modal closed without saving. A note saved for another client must
    // not enter this client's list.
    if (!result || this.client().id !== clientId) return;
    const saved = result.note;
    const notes = this.list.found();
    // A new note goes to the top. An edited one is already in the list and keeps its place, where
    // the next line swaps in the saved version.
    if (!notes.some(({ id }) => id === saved.id)) this.list.show([saved, ...notes]);
    this.list.replaceRow(saved);
    // A note can't be edited without its id.
    if (!saved.id) await this.list.reload();
  }

  protected onClickNote(note: ClientNoteModel): void {
    void this.#menu.open(this.#dates.transform(note.created_date, this.day), [
      { text: 'Edit', icon: 'create-outline', act: () => this.openNote(note) },
      { text: 'Remove', icon: 'trash-outline', isDanger: true, act: () => this.onDelete(note) },
    ]);
  }

  protected async onDelete(note: ClientNoteModel): Promise<void> {
    const removed = await this.#writes.runWrite({
      send: () => this.#records.deleteNote(note.id ?? ''),
      rule: 'result',
      ok: 'Note has been removed successfully',
      refused: 'Unable to remove a note',
      ignoresServiceText: true,
    });
    // The model's fields are read-only, so the row is replaced by a copy with the mark set. This
    // happens only after the service confirmed the removal.
    if (removed) this.list.replaceRow(new ClientNoteModel({ ...note, isDeleted: true }));
  }

  protected async onUndo(note: ClientNoteModel): Promise<void> {
    const restored = await this.#writes.runWrite({
      send: () => this.#records.undoNote(note.id ?? '', this.client().id),
      refused: 'Unable to undo a note',
      ignoresServiceText: true,
    });
    // Clearing the mark makes this an ordinary row again, which later reloads take from the
    // service's reply alone.
    if (restored) this.list.replaceRow(new ClientNoteModel({ ...note, isDeleted: false }));
  }
}
