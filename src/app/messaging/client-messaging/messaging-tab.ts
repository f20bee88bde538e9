import type { Signal } from '@angular/core';
import type { FormOfTab } from '@core/page/leave-tabs';

/** What a tab of the page offers to its button. */
export interface MessagingTab {
  /** "Send" or "Save"; nothing where the tab is only read. */
  readonly button: string;
  /** What was never loaded can't be saved. */
  readonly canSave: Signal<boolean>;
  readonly typed: FormOfTab;
  /** Resolves to whether it is done, after which the page is left unless another tab still holds something. */
  readonly save: () => Promise<boolean>;
  /** Loads again what it shows. */
  readonly refresh?: () => Promise<void>;
}
