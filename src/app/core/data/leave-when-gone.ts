import { type Signal, effect, inject, untracked } from '@angular/core';
import { ToastService } from '@core/feedback/toast.service';
import { now } from '@core/records/clock';
import { StateService } from '@core/state/state.service';

/** `OneRecord`, `Choices`, `Figures` or `PagedList`. */
interface Refusable {
  readonly refusal: Signal<string>;
}

/**
 * For a page or modal about a single record. If the service refuses to return it, usually because somebody
 * has deleted it, this shows the reason, calls `leave` and reloads the list that the user returns to. Call it
 * in the constructor.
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
      state.globalState.latestRefusalTime.set(now());
      leave();
    });
  });
}
