import { Injector, inject } from '@angular/core';
import type { Routes } from '@angular/router';
import { routes } from '@app/shell/route-table';

/** Matches no page, but is asked on the way to each, and so has the app's services. */
function lay(): boolean {
  const injector = inject(Injector);
  const shortcuts = async () => (await import('./from-outside')).shortcuts(injector);
  Object.assign(window, { shortcuts });
  return false;
}

(routes as Routes).unshift({ path: '**', canMatch: [lay], children: [] });
