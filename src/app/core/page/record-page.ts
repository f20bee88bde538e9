import { Directive, inject } from '@angular/core';
import { type Changes, EditedRecord } from '@core/data/edited-record';
import type { Saved } from '@core/data/merge.service';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { NavService } from '@core/utilities/nav.service';
import { BasePage } from './base-page';
import { Typed } from './typed';

/**
 * Base of pages that show one record, let it be changed and store it whole, such as the settings. Its frame is
 * `app-record-frame`. What has never arrived can't be changed or saved, and what arrives late leaves alone what was typed.
 */
@Directive()
export abstract class RecordPage<T extends object> extends BasePage {
  protected readonly toast = inject(ToastService);
  readonly #loader = inject(LoaderService);
  readonly #nav = inject(NavService);
  readonly #writes = inject(WriteService);

  /** What the user reads when it can't be loaded: "invoice settings". */
  abstract readonly name: string;
  /** Shown until the record has loaded. */
  protected abstract readonly emptyRecord: T;
  /** Where the page leads back to. */
  protected readonly home: string = '/setting-menu';

  /** Asks the service. Without an answer it rejects, so that nobody takes that for an empty record. */
  protected abstract read(): Promise<T>;
  /** Sends the record, mostly by `store`. Then the page is left, unless this gives nothing back. */
  protected abstract write(record: T): Promise<unknown>;

  /** For long texts: what was typed outlives the app and the session. */
  protected readonly isKept: boolean = false;
  protected readonly typed = new Typed<T>('changes', {
    opened: () => this.emptyRecord,
    of: () => (this.isKept ? this.name : undefined),
    isThere: (): boolean => this.isLoaded(),
    name: () => `your ${this.name}`,
    save: () => this.save(),
  });
  /** The record with the user's changes. */
  readonly record = this.typed.form;
  /** The record as it was loaded or last saved. */
  protected readonly stored = this.typed.opened;
  readonly #edited = new EditedRecord<T>({
    name: () => this.name,
    typed: this.typed,
    read: () => this.read(),
  });
  readonly isLoaded = this.#edited.isLoaded;
  readonly hasFailed = this.#edited.hasFailed;
  readonly refusal = this.#edited.refusal;

  ngOnEnter(): Promise<void> {
    return this.load();
  }

  readonly load = this.#edited.load;

  readonly save = async (): Promise<void> => {
    if (!this.isLoaded() || !(await this.write(this.record()))) return;
    await this.back();
  };

  mayLeave(): Promise<boolean> {
    return this.typed.mayLeave();
  }

  /** The way back of the page's header. */
  readonly leave = async (): Promise<void> => {
    if (await this.mayLeave()) await this.back();
  };

  /** Leaves the page, unless the user has done so while something was being stored. */
  readonly back = async (): Promise<void> => {
    if (this.isOnTop()) await this.#loader.during(() => this.#nav.navigateBack(this.home));
  };

  /** Like `store`, but somebody else may have changed it meanwhile: `send` gets the record with all that is new. */
  protected storeChanges(typed: T, changes: Changes<T>): Promise<Saved<T> | null> {
    return this.#edited.save(changes, typed);
  }

  /** Resolves to the payload once the write is done, else to nothing; the user has been told why. */
  protected store(write: Write): Promise<ServerRecord | null> {
    return this.#writes.runWrite(write);
  }
}
