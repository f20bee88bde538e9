import type { Signal } from '@angular/core';
import type { FormOfTab } from '@core/page/leave-tabs';

/** A tab of the messaging page, as its footer button and pull-to-refresh use it. */
export interface MessagingTab {
  /** "Send" or "Save", or "" if the tab is read-only. */
  readonly button: string;
  /** False until the tab has loaded. */
  readonly canSave: Signal<boolean>;
  readonly edited: FormOfTab;
  /** Resolves to true if saved. The page then closes, unless another tab has unsaved changes. */
  readonly save: () => Promise<boolean>;
  readonly refresh?: () => Promise<void>;
}
