/*
 * Refreshes the settings or the user, then asks the guards of the open route again and reloads its
 * address if one no longer agrees.
 */
import { type Injector, runInInjectionContext } from '@angular/core';
import { Router } from '@angular/router';
import { isPageCovered } from '@core/feedback/overlays';
import { ToastService } from '@core/feedback/toast.service';
import { StorageService } from '@core/session/storage.service';
import { UserService } from '@core/session/user.service';
import type { PageGuard } from './people';

/**
 * Leaves a page that the user can no longer access: the business hides it from its clients, or the trainer has lost the
 * permission for it.
 */
export async function leaveClosedPage(injector: Injector): Promise<void> {
  const storage = injector.get(StorageService);
  // Without a token nobody is signed in, so there is no access to check.
  if (!storage.getToken()) return;
  const router = injector.get(Router);
  // Kept from before the requests, to notice if the user has moved on meanwhile.
  const { url } = router;
  const users = injector.get(UserService);
  await (storage.isClientApp() ? users.refreshClientSettings() : users.refreshUserLogined());
  const guards: PageGuard[] = [];
  for (let route = router.routerState.snapshot.root.firstChild; route; route = route.firstChild)
    for (const list of [route.routeConfig?.canMatch, route.routeConfig?.canActivate])
      guards.push(...((list ?? []) as PageGuard[]));
  const answers = await Promise.all(guards.map((guard) => runInInjectionContext(injector, guard)));
  // A guard may answer with something other than a boolean, so only true counts as access.
  if (answers.every((answer) => answer === true) || router.url !== url || isPageCovered()) return;
  injector.get(ToastService).danger('This page is no longer available.');
  // By default, the router ignores a navigation to the current address.
  await router.navigateByUrl(url, { onSameUrlNavigation: 'reload' });
}
