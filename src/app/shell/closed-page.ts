import { type Injector, runInInjectionContext } from '@angular/core';
import { Router } from '@angular/router';
import { isPageCovered } from '@core/feedback/overlays';
import { ToastService } from '@core/feedback/toast.service';
import { StorageService } from '@core/session/storage.service';
import { UserService } from '@core/session/user.service';
import type { People } from './people';

/** Leads clients away from a page that their business has hidden while they were there. */
export async function leaveClosedPage(injector: Injector): Promise<void> {
  if (!injector.get(StorageService).isClientApp()) return;
  const router = injector.get(Router);
  const { url } = router;
  await injector.get(UserService).refreshClientSettings();
  const guards: People[] = [];
  for (let route = router.routerState.snapshot.root.firstChild; route; route = route.firstChild)
    guards.push(...((route.routeConfig?.canMatch ?? []) as People[]));
  const answers = await Promise.all(guards.map((guard) => runInInjectionContext(injector, guard)));
  if (answers.every((answer) => answer === true) || router.url !== url || isPageCovered()) return;
  injector.get(ToastService).danger('This page is no longer available.');
  await router.navigateByUrl(url, { onSameUrlNavigation: 'reload' });
}
