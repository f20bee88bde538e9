import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { filter } from 'rxjs';
import type { ModalHandle } from './modal.service';

/**
 * For a choice or a text that makes no sense without its page: it goes, without a result, when a reply that leads on leaves
 * the page beneath it. To be called in the constructor of the modal's component.
 */
export function closeWithPage(handle: ModalHandle<never>): void {
  inject(Router)
    .events.pipe(
      filter((event) => event instanceof NavigationStart),
      takeUntilDestroyed(),
    )
    .subscribe(() => void handle.dismiss());
}
