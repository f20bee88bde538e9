import { inject } from '@angular/core';
import { NavService } from '@core/utilities/nav.service';

/** The way back from each page of a client's money: to the menu that has them all. */
export function toFinances(): () => Promise<boolean> {
  const nav = inject(NavService);
  return () => nav.navigateBack('/tabs/payments');
}
