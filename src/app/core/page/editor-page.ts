import { Directive, inject } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { BasePage } from './base-page';

/** Base of pages that add, change and remove one record. */
@Directive()
export abstract class EditorPage extends BasePage {
  protected readonly navParams = inject(NavParamsService);
  protected readonly toast = inject(ToastService);
  readonly #loader = inject(LoaderService);
  readonly #writes = inject(WriteService);

  /** Where the way back leads when there was no page before. */
  protected abstract readonly home: string;
  /** Leaves the page, unless the user has done so while something was being stored. */
  protected readonly back = async (): Promise<void> => {
    if (this.isOnTop()) await this.#loader.during(() => this.navParams.goBack(this.home));
  };

  /** Adds, changes or removes the record. Resolves to the payload once that is done, else to nothing. */
  protected store(write: Write): Promise<ServerRecord | null> {
    return this.#writes.runWrite(write);
  }
}
