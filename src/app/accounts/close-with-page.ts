import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { filter } from 'rxjs';
import type { ModalHandle } from '@core/feedback/modal.service';

/**
 * Takes a page's question away, unanswered, when the page is left beneath it: by the browser's back, or by a sign-in that
 * was still on its way. To be called in the constructor of the modal's component.
 */
export function closeWithPage(handle: ModalHandle<never>): void {
  inject(Router)
    .events.pipe(
      filter((event) => event instanceof NavigationStart),
      takeUntilDestroyed(),
    )
    .subscribe(() => void handle.dismiss());
}
