import { inject } from '@angular/core';
import { NavService } from '@core/utilities/nav.service';

/** Returns the "Back" action of the pages below the "Finances" menu. */
export function toFinances(): () => Promise<boolean> {
  const nav = inject(NavService);
  return () => nav.navigateBack('/tabs/payments');
}
