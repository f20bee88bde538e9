import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { filter } from 'rxjs';
import type { ModalHandle } from './modal.service';

/**
 * Closes a modal without a result if the page beneath it changes, e.g. after a response. Use it for modals
 * that make no sense without their page, and call it in the constructor of the modal's component.
 */
export function closeWithPage(handle: ModalHandle<never>): void {
  inject(Router)
    .events.pipe(
      filter((event) => event instanceof NavigationStart),
      takeUntilDestroyed(),
    )
    .subscribe(() => void handle.dismiss());
}
