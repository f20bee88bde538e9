/*
 * Builds the links to the finance pages and registers the icons they name. Each path is derived
 * from the link's own label: 'Balances' opens `/finances/balances`, so a renamed label also needs
 * a matching route.
 */
import { inject } from '@angular/core';
import { addIcons } from 'ionicons';
import {
  cardOutline,
  documentTextOutline,
  receiptOutline,
  swapVerticalOutline,
  walletOutline,
} from 'ionicons/icons';
import type { MenuEntry } from '@core/ui/menu-list/menu-list.component';
import { NavService } from '@core/utilities/nav.service';

addIcons({ cardOutline, documentTextOutline, receiptOutline, swapVerticalOutline, walletOutline });

/** Menu entries for the finance pages. */
export function financeEntries(): readonly MenuEntry[] {
  // `inject` only works in an injection context, so call this function while a component is being
  // created, as both menu pages do in a field initializer.
  const nav = inject(NavService);
  const entry = (label: string, icon: string): MenuEntry => ({
    label,
    icon,
    open: () => nav.navigateForward(`/finances/${label.toLowerCase()}`),
  });
  return [
    entry('Balances', 'wallet-outline'),
    entry('Transactions', 'swap-vertical-outline'),
    entry('Payments', 'card-outline'),
    entry('Invoices', 'document-text-outline'),
    entry('Expenses', 'receipt-outline'),
  ];
}
