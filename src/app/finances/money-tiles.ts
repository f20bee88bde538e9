/*
 * Turns a client's report into labelled tiles. `reportTiles` puts the totals of charges and
 * payments first, then appends whatever `balanceTiles` derives from the amounts due and in credit.
 */
import type { ClientReport } from './client-report';

/** A labelled amount. */
export interface MoneyTile {
  readonly label: string;
  /** Missing while it is loading. */
  readonly amount?: string | null;
  /** Shown below the label. */
  readonly note?: string;
  readonly icon: 'receipt-outline' | 'card-outline' | 'wallet-outline' | 'add-circle-outline';
  readonly tint?: 'due' | 'in';
}

/** The tiles for a client's balance: amount due, credit, or balanced. */
export function balanceTiles({ amountdue, amountcredit, isBalanced }: ClientReport): readonly MoneyTile[] {
  const icon = 'wallet-outline';
  // A balanced client gets no tile for an amount due, even if the report contains one.
  const due: readonly MoneyTile[] =
    amountdue && !isBalanced ? [{ icon, label: 'Amount due', amount: amountdue, tint: 'due' }] : [];
  // Both can apply: $20 due and $5 in credit give two tiles, the amount due first.
  if (amountcredit) return [...due, { icon, label: 'In credit', amount: amountcredit, tint: 'in' }];
  if (isBalanced) return [{ icon, label: 'Balanced', amount: amountdue }];
  // An empty report ends here and gets one tile without a label or amount, so the result always
  // has at least one tile.
  return due.length ? due : [{ icon, label: '' }];
}

export const reportTiles = (report: ClientReport): readonly MoneyTile[] => [
  { label: 'Charges total', amount: report.owing_reconciled, icon: 'receipt-outline' },
  {
    label: 'Payments total',
    amount: report.total_paid,
    note: report.on_its_way ? `+ ${report.on_its_way} on its way` : undefined,
    icon: 'card-outline',
  },
  ...balanceTiles(report),
];
