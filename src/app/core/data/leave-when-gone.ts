import { type Signal, effect, inject, untracked } from '@angular/core';
import { ToastService } from '@core/feedback/toast.service';
import { now } from '@core/records/clock';
import { StateService } from '@core/state/state.service';

/** What the service may refuse to tell: `OneRecord`, `Choices`, `Figures`, `PagedList`. */
interface Refusable {
  readonly refusal: Signal<string>;
}

/**
 * For a page or a modal that is all about one record: once the service says why it won't tell of it, mostly as somebody has
 * removed it, the user is told, `leave` is called, and the list behind loads again. To be called in the constructor.
 */
export function leaveWhenGone(parts: () => readonly Refusable[], leave: () => unknown): void {
  const state = inject(StateService);
  const toast = inject(ToastService);
  effect(() => {
    const reason = parts()
      .map(({ refusal }) => refusal())
      .find(Boolean);
    if (!reason) return;
    untracked(() => {
      toast.danger(reason);
      state.globalState.lastestRefusalTime.set(now());
      leave();
    });
  });
}
