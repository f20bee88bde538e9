import { Directive, type WritableSignal, computed, inject, signal } from '@angular/core';
import { LatestLoad } from '@core/data/latest-load';
import { type Edit, MergeService, type Saved } from '@core/data/merge.service';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { merge } from '@core/records/merge';
import { isEqual } from '@core/records/objects';
import { NavService } from '@core/utilities/nav.service';
import { BasePage } from './base-page';
import { unsaved } from './unsaved';

/**
 * Base of pages that show one record, let it be changed and store it whole, such as the settings. Its frame is
 * `app-record-frame`. What has never arrived can't be changed or saved, and what arrives late leaves alone what was typed.
 */
@Directive()
export abstract class RecordPage<T extends object> extends BasePage {
  protected readonly toast = inject(ToastService);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #nav = inject(NavService);
  readonly #writes = inject(WriteService);

  /** What the user reads when it can't be loaded: "invoice settings". */
  abstract readonly name: string;
  /** What the form shows and changes; until the first answer an empty one. */
  protected abstract readonly record: WritableSignal<T>;
  /** Where the page leads back to. */
  protected readonly home: string = '/setting-menu';

  /** Asks the service. Without an answer it rejects, so that nobody takes that for an empty record. */
  protected abstract read(): Promise<T>;
  /** Sends the record, mostly by `store`. Then the page is left, unless this gives nothing back. */
  protected abstract write(record: T): Promise<unknown>;

  /** The record as the service has it; nothing until it has come. */
  protected readonly stored = signal<T | null>(null);
  readonly isLoaded = computed(() => this.stored() !== null);
  readonly #latest = new LatestLoad();
  readonly hasFailed = this.#latest.hasFailed;
  readonly refusal = this.#latest.refusal;

  ngOnEnter(): Promise<void> {
    return this.load();
  }

  readonly load = (): Promise<void> => {
    const [stored, shown] = [this.stored(), this.record()];
    return this.#latest.run(this.read(), (arrived) => {
      // What was changed before and not saved yet stays as well, unless others have changed the same.
      const latest = stored ? merge(stored, shown, arrived).theirs : arrived;
      this.record.update((typed) => merge(shown, typed, latest).mine);
      this.stored.set(arrived);
    });
  };

  readonly save = async (): Promise<void> => {
    if (this.isLoaded() && (await this.write(this.record()))) await this.back();
  };

  protected isChanged(): boolean {
    return this.isLoaded() && !isEqual(this.record(), this.stored());
  }

  readonly #unsaved = unsaved({ isChanged: () => this.isChanged(), save: () => this.save() });

  mayLeave(): Promise<boolean> {
    return this.#unsaved();
  }

  /** The way back of the page's header. */
  readonly leave = async (): Promise<void> => {
    if (await this.mayLeave()) await this.back();
  };

  /** Leaves the page, unless the user has done so while something was being stored. */
  readonly back = async (): Promise<void> => {
    if (this.isOnTop()) await this.#loader.during(() => this.#nav.navigateBack(this.home));
  };

  /**
   * Like `store`, but `send` gets the record as the service has it by now, with what was changed on this page: somebody else
   * may have changed it meanwhile. The page goes on with what was sent.
   */
  protected async storeChanges(
    typed: T,
    edit: Omit<Edit<T>, 'opened' | 'typed' | 'read'>,
  ): Promise<Saved<T> | null> {
    const saved = await this.#merges.save({
      ...edit,
      opened: this.stored() ?? typed,
      typed,
      read: () => this.read(),
    });
    if (!saved) return null;
    this.record.update((shown) => merge(typed, shown, saved.record).mine);
    this.stored.set(saved.record);
    return saved;
  }

  /** Resolves to the payload once the write is done, else to nothing; the user has been told why. */
  protected store(write: Write): Promise<ServerRecord | null> {
    return this.#writes.runWrite(write);
  }
}
