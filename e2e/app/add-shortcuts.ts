import { Injector, inject } from '@angular/core';
import type { Routes } from '@angular/router';
import { routes } from '@app/shell/route-table';

/** Never matches, but runs on each navigation and so gets access to the services of the app. */
function addShortcuts(): boolean {
  const injector = inject(Injector);
  const shortcuts = async () => (await import('./shortcuts')).shortcuts(injector);
  Object.assign(window, { shortcuts });
  return false;
}

(routes as Routes).unshift({ path: '**', canMatch: [addShortcuts], children: [] });
