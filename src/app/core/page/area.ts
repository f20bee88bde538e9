import type { Route } from '@angular/router';

/**
 * The routes that an area exports in its `<area>.routes.ts`: pages by path, and tabs by key. The key of a tab
 * inside another area's page is its path, such as 'clients-payments/transactions'.
 */
export interface Area {
  readonly pages: Readonly<Record<string, Route>>;
  readonly tabs?: Readonly<Record<string, Route>>;
}
