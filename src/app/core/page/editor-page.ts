import { Directive, inject } from '@angular/core';
import { MessageConstants } from '@core/constants/message.constants';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import type { FieldErrors } from '@core/ui/field/field-errors';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { BasePage } from './base-page';

/** What an editor says of a write: one text when it was done, one when it wasn't, whatever the service's reason. */
type Change = Pick<Write, 'send' | 'ok'> & { readonly refused: string };

/** Base of pages that add, change and remove one record. */
@Directive()
export abstract class EditorPage extends BasePage {
  protected readonly alert = inject(AlertService);
  protected readonly navParams = inject(NavParamsService);
  protected readonly toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  /** Where the way back leads when there was no page before. */
  protected abstract readonly home: string;
  protected readonly back = (): void => this.navParams.goBack(this.home);

  /** Whether the form may be sent. If not, one toast speaks for all marked fields. */
  protected isComplete(errors: FieldErrors): boolean {
    if (!errors.isClean) this.toast.danger(MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE);
    return errors.isClean;
  }

  /** Resolves to the payload once it is stored, else to nothing. */
  protected store(change: Change): Promise<ServerRecord | null> {
    return this.#writes.runWrite({ ...change, isOwnText: true });
  }

  /** Asks first. Tells whether the record is gone. */
  protected async removeAfter(question: string, change: Change): Promise<boolean> {
    if ((await this.alert.ask({ message: question })) !== 'yes') return false;
    return (await this.#writes.runWrite({ ...change, rule: 'result', isOwnText: true })) !== null;
  }
}
