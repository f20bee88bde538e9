import { ElementRef, inject } from '@angular/core';
import { AlertService, type Question } from '@core/feedback/alert.service';
import { SAVE_CHANGES } from '@core/feedback/save-changes';
import { StateService } from '@core/state/state.service';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { showFirstFault } from '@core/ui/field/field-errors';
import { inHeldWindow } from './held-window';

interface Form {
  readonly isChanged: () => boolean;
  /** Leaves by itself once all is stored. */
  readonly save: () => unknown;
  /** Gives up what the phone keeps of it, as the form is left without it. */
  readonly drop?: () => void;
  /** What is asked when "save" isn't the word for it: "yes" does `save`, "no" leaves without. */
  readonly question?: () => Question;
}

/**
 * For a field of a page or modal with a form: whether it may be left. Asks when something would be lost; while it is on its
 * way the user stays, as it may be refused.
 */
export function unsaved({ isChanged, save, drop, question }: Form): () => Promise<boolean> {
  const alert = inject(AlertService);
  const amounts = inject(TypedAmounts);
  const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const state = inject(StateService);
  return async () => {
    if (!isChanged()) {
      drop?.();
      return true;
    }
    // Some forms are stored in several steps, with a moment between them.
    const { writes, isLoadingScreen } = state.globalState;
    if (writes.isBusy || isLoadingScreen()) return false;
    const answer = await inHeldWindow(() => alert.ask(question?.() ?? SAVE_CHANGES));
    if (answer === 'yes' && amounts.areTaken(element)) {
      await save();
      // It is marked by then.
      setTimeout(() => showFirstFault(element));
    }
    if (answer === 'no') drop?.();
    return answer === 'no';
  };
}
