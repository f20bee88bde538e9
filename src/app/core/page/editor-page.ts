import { Directive, inject } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { BasePage } from './base-page';

/**
 * The base class of pages for adding, editing or deleting one record. For settings and other records that are
 * loaded first, use `RecordPage`.
 */
@Directive()
export abstract class EditorPage extends BasePage {
  protected readonly navParams = inject(NavParamsService);
  protected readonly toast = inject(ToastService);
  readonly #loader = inject(LoaderService);
  readonly #writes = inject(WriteService);

  /** The page to go back to if there was no previous page. */
  protected abstract readonly home: string;
  /** Goes back, unless the user has left the page during the save. */
  protected readonly back = async (): Promise<void> => {
    if (this.isOnTop()) await this.#loader.during(() => this.navParams.goBack(this.home));
  };

  /** Adds, changes or deletes the record. Returns the payload if that succeeded, and null otherwise. */
  protected store(write: Write): Promise<ServerRecord | null> {
    return this.#writes.runWrite(write);
  }
}
