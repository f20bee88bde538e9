import type { Route } from '@angular/router';

/**
 * What an area's `<area>.routes.ts` exports: its pages by path, and its tabs by key. A tab inside a page of another area
 * goes by its address: 'clients-payments/transactions'.
 */
export interface Area {
  readonly pages: Readonly<Record<string, Route>>;
  readonly tabs?: Readonly<Record<string, Route>>;
}
