/*
 * Holds the logic shared by the screens that manage files: loading, uploading, sharing, renaming
 * and removing. The options supply the requests and switch features on, while the folder runs the
 * dialogs, the checks and the messages. After a successful change the list is updated in one of
 * two ways: an upload reloads it, whereas sharing, renaming and removing alter just the row
 * concerned. Rows are replaced by changed copies and not edited in place.
 */
import { inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { createOutline, peopleOutline, trashOutline } from 'ionicons/icons';
import { type Observable, map } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import { type ListSlice, PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import type { Reply } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { chooseFile } from '@core/device/choose-file';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { SharedDocumentModel } from '@core/people/client-document.model';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import { SharedDocumentAddPopupComponent } from './add-popup.component';
import { DocumentViewer } from './document-viewer.service';
import { SharedDocumentEditPopupComponent } from './edit-popup.component';
import { acceptedType } from './file-name';
import { storedFile } from './stored-file';

addIcons({ createOutline, peopleOutline, trashOutline });

const { ACCESS_TYPE, DOCUMENT_TYPE, PHOTO_TYPE, SHARE_ACTION, SIZE_LIMIT } = SharedDocumentModel;
/**
 * The filter for the file picker, as a comma-separated string. Entries of ACCESS_TYPE go in
 * unchanged, while photo and document types get a leading dot, so "pdf" would become ".pdf".
 */
const ACCEPTED = [...ACCESS_TYPE, ...[...PHOTO_TYPE, ...DOCUMENT_TYPE].map((type) => `.${type}`)].join();

interface FolderOptions {
  /** The request code for uploads. */
  readonly action: string;
  /** The client that the files belong to. */
  readonly clientId?: () => string;
  readonly slice?: () => ListSlice<SharedDocumentModel>;
  readonly load: () => Observable<Reply>;
  /**
   * Used for both sharing and renaming: sharing passes SHARE_ACTION, renaming passes no action.
   */
  readonly save: (file: SharedDocumentModel, action?: string) => Observable<Reply>;
  readonly remove: (id: string) => Observable<Reply>;
  /** Reads `shared_globally` instead of `is_shared`. */
  readonly isGlobal?: boolean;
  /** The message after sharing a file. If absent, files can't be shared. */
  readonly shared?: () => Pick<Write, 'ok' | 'notifiedText'>;
  /** Opens files after downloading them. */
  readonly isViewAfter?: boolean;
  /** The menu text for removing a file. */
  readonly removal?: string;
}

/** A list of the business's files, with their actions. Create it in a field of a component, as it injects services. */
export class DocumentFolder {
  readonly #modal = inject(ModalService);
  readonly #toast = inject(ToastService);
  readonly #viewer = inject(DocumentViewer);
  readonly #writes = inject(WriteService);
  readonly #options: FolderOptions;

  readonly list: PagedList<SharedDocumentModel>;

  constructor(options: FolderOptions) {
    this.#options = options;
    const { isGlobal, slice } = options;
    // Copies `shared_globally` into `is_shared` for global lists, so the menu and the rows need to
    // look at one flag only.
    const toFile = (row: object) => {
      const file = new SharedDocumentModel(row);
      return isGlobal ? new SharedDocumentModel({ ...file, is_shared: file.shared_globally }) : file;
    };
    this.list = new PagedList({
      slice,
      load: () => options.load().pipe(map((reply) => rowsOf(reply).map(toFile))),
      // The service returns the oldest first.
      arrange: (files) => [...files].reverse(),
    });
  }

  /**
   * An arrow function, as templates pass it on without its object and it still needs `this`. It
   * builds the menu anew on each call, so "Share" or "Unshare" fits the file it is given.
   */
  readonly actions = (file: SharedDocumentModel): readonly MenuAction[] => {
    const { isViewAfter = false, removal = 'Remove', shared } = this.#options;
    // Taken apart by position so that "Edit" can be placed between the two.
    const [view, download] = this.#viewer.actions(file, isViewAfter);
    return [
      {
        text: file.is_shared ? 'Unshare' : 'Share',
        icon: 'people-outline',
        isShown: Boolean(shared),
        act: () => this.#share(file),
      },
      view,
      { text: 'Edit', icon: 'create-outline', act: () => this.#rename(file) },
      download,
      { text: removal, icon: 'trash-outline', isDanger: true, act: () => this.#remove(file) },
    ];
  };

  /**
   * Picks, checks and uploads a file, in that order, so that an unsuitable file is refused before
   * the name popup opens. Cancelling the picker ends it silently.
   */
  readonly upload = async (): Promise<void> => {
    // Remembered before the first wait, as the page may move to another client while the picker or
    // popup is open. The upload then still goes to the client it was started for.
    const clientId = this.#options.clientId?.();
    const file = await chooseFile(ACCEPTED);
    if (!file) return;
    if (!acceptedType(file.name, file.type))
      return this.#toast.danger('The file format is not accepted. Please try again');
    // A file of exactly SIZE_LIMIT passes; one byte more is refused.
    if (file.size > SIZE_LIMIT) return this.#toast.danger('File size limit is 30Mb.');
    const { action, shared } = this.#options;
    const inputs = { file, clientId, action, isShareable: Boolean(shared) };
    const uploaded = await this.#modal.openModal(SharedDocumentAddPopupComponent, inputs, 'modal-popup');
    // Skipped if the popup was dismissed without a result, or if the client has changed, as the
    // list then shows somebody else's files.
    if (uploaded && clientId === this.#options.clientId?.()) await this.list.reload();
  };

  async #share(file: SharedDocumentModel): Promise<void> {
    // A copy with the flag flipped. The row on screen keeps its old state until the save succeeds,
    // so a failure needs no undoing.
    const changed = new SharedDocumentModel({ ...file, is_shared: !file.is_shared });
    const saved = await this.#writes.runWrite({
      send: () => this.#options.save(changed, SHARE_ACTION),
      ...(changed.is_shared ? this.#options.shared?.() : { ok: 'File has been unshared' }),
      refused: MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE,
    });
    // Combines the sent copy with the reply through `storedFile`, so the row shows the new state
    // without a reload.
    if (saved) this.list.replaceRow(storedFile(changed, saved));
  }

  /**
   * The popup does the saving itself, using this folder's `save`, and returns the renamed file.
   * Dismissing it leaves the row alone.
   */
  async #rename(file: SharedDocumentModel): Promise<void> {
    const inputs = { file, send: this.#options.save };
    const renamed = await this.#modal.openModal(SharedDocumentEditPopupComponent, inputs, 'modal-popup');
    if (renamed) this.list.replaceRow(renamed.file);
  }

  /**
   * Asks for confirmation first. The row is dropped only after the write has succeeded, so a
   * refusal or a failed request leaves it in the list.
   */
  async #remove(file: SharedDocumentModel): Promise<void> {
    const removed = await this.#writes.runWrite({
      ask: { header: 'Confirmation', message: 'Are you sure you want to remove this file?' },
      send: () => this.#options.remove(file.id ?? ''),
      rule: 'result',
      ok: 'File has been successfully removed',
      refused: MessageConstants.SERVER_ERROR_MESSAGE,
    });
    if (removed) this.list.dropRow(file);
  }
}
