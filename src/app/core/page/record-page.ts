import { Directive, type WritableSignal, computed, inject, signal } from '@angular/core';
import { type Observable, catchError, from, of, switchMap } from 'rxjs';
import { LatestLoad } from '@core/data/latest-load';
import { RefusedRead } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { keepTyped } from '@core/records/keep-typed';
import { NavService } from '@core/utilities/nav.service';
import { BasePage } from './base-page';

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

  ngOnEnter(): Promise<void> {
    return this.load();
  }

  readonly load = (): Promise<void> => {
    const shown = this.record();
    return this.#latest.run(this.read(), (arrived) => {
      this.record.update((typed) => keepTyped(arrived, shown, typed));
      this.stored.set(arrived);
    });
  };

  readonly save = async (): Promise<void> => {
    if (this.isLoaded() && (await this.write(this.record()))) await this.back();
  };

  /** Leaves the page, unless the user has done so while something was being stored. */
  readonly back = async (): Promise<void> => {
    if (this.isOnTop()) await this.#loader.during(() => this.#nav.navigateBack(this.home));
  };

  /**
   * Like `store`, but `send` gets the record as the service has it by now, with what was changed on this page: somebody else
   * may have changed the rest meanwhile.
   */
  protected storeChanges(
    typed: T,
    { send, ...write }: Omit<Write, 'send'> & { readonly send: (record: T) => Observable<Reply> },
  ): Promise<ServerRecord | null> {
    const shown = this.stored() ?? typed;
    const latest = () =>
      from(this.read()).pipe(
        switchMap((record) => send(keepTyped(record, shown, typed))),
        // Told like a refused write: of a broken connection the user knows already.
        catchError((fault: unknown) => {
          if (fault instanceof RefusedRead) return of({ error: fault.message });
          throw fault;
        }),
      );
    return this.store({ ...write, send: latest });
  }

  /** Resolves to the payload once the write is done, else to nothing; the user has been told why. */
  protected store(write: Write): Promise<ServerRecord | null> {
    return this.#writes.runWrite(write);
  }
}
