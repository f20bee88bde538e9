import { Directive, inject } from '@angular/core';
import { type Changes, EditedRecord } from '@core/data/edited-record';
import type { Saved } from '@core/data/merge.service';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { NavService } from '@core/utilities/nav.service';
import { BasePage } from './base-page';
import { EditedForm } from './edited-form';

/**
 * The base class of pages that load, edit and save a single record, such as settings. Show it with
 * `app-record-frame`. The record can't be edited or saved until it has loaded, and reloading keeps unsaved
 * changes.
 */
@Directive()
export abstract class RecordPage<T extends object> extends BasePage {
  protected readonly toast = inject(ToastService);
  readonly #loader = inject(LoaderService);
  readonly #nav = inject(NavService);
  readonly #writes = inject(WriteService);

  /** The name in the message if loading fails, such as "invoice settings". */
  abstract readonly name: string;
  /** Shown until the record has loaded. */
  protected abstract readonly emptyRecord: T;
  /** The page to go back to. */
  protected readonly home: string = '/setting-menu';

  /** Loads the record. Must reject if that fails, as an empty record could be saved over the real one. */
  protected abstract read(): Promise<T>;
  /**
   * Saves the record, usually with `store`. The page closes afterwards, unless this returns null or
   * undefined.
   */
  protected abstract write(record: T): Promise<unknown>;

  /**
   * Identifies the record's draft. Set this if the page has many fields or long texts, to keep them even if
   * the app closes or the session ends.
   */
  protected readonly draftId?: string;
  protected readonly edited = new EditedForm<T>('record', {
    word: () => this.name,
    opened: () => this.emptyRecord,
    recordId: () => this.draftId,
    isReady: (): boolean => this.isLoaded(),
    name: () => `the ${this.name}`,
    save: () => this.save(),
  });
  /** The record with the user's changes. */
  readonly record = this.edited.form;
  /** The record as it was loaded or last saved. */
  protected readonly stored = this.edited.opened;
  readonly #source = new EditedRecord<T>({
    name: () => this.name,
    edited: this.edited,
    read: () => this.read(),
  });
  readonly isLoaded = this.#source.isLoaded;
  readonly hasFailed = this.#source.hasFailed;
  readonly refusal = this.#source.refusal;

  ngOnEnter(): Promise<void> {
    return this.load();
  }

  readonly load = this.#source.load;

  readonly save = async (): Promise<void> => {
    if (!this.isLoaded() || !(await this.write(this.record()))) return;
    await this.back();
  };

  mayLeave(): Promise<boolean> {
    return this.edited.mayLeave();
  }

  /** For the back button in the page's header. */
  readonly leave = async (): Promise<void> => {
    if (await this.mayLeave()) await this.back();
  };

  /** Goes back, unless the user has left the page during the save. */
  readonly back = async (): Promise<void> => {
    if (this.isOnTop()) await this.#loader.during(() => this.#nav.navigateBack(this.home));
  };

  /**
   * Like `store`, but merges the changes into the latest record, as another user may have changed it. `send`
   * gets the result.
   */
  protected storeChanges(typed: T, changes: Changes<T>): Promise<Saved<T> | null> {
    return this.#source.save(changes, typed);
  }

  /** Returns the payload if the write succeeded. Otherwise returns null, and the user has been told why. */
  protected store(write: Write): Promise<ServerRecord | null> {
    return this.#writes.runWrite(write);
  }
}
