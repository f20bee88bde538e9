import type { ClientReport } from './client-report';

/** A sum with what it is of. */
export interface MoneyTile {
  readonly label: string;
  /** Nothing while it isn't known. */
  readonly amount?: string | null;
  readonly icon: 'receipt-outline' | 'card-outline' | 'wallet-outline' | 'add-circle-outline';
  readonly tint?: 'due' | 'in';
}

/** What has been paid and counts already, though it hasn't come yet. */
export const comingTile = (amount?: string | null): readonly MoneyTile[] =>
  amount ? [{ icon: 'card-outline', label: 'On its way', amount }] : [];

/** What the charges and payments of a client leave. */
export function balanceTile({ amountdue, amountcredit, isBalanced }: ClientReport): MoneyTile {
  const icon = 'wallet-outline';
  if (amountcredit) return { icon, label: 'In credit', amount: amountcredit, tint: 'in' };
  if (isBalanced) return { icon, label: 'Balanced', amount: amountdue };
  return amountdue ? { icon, label: 'Amount due', amount: amountdue, tint: 'due' } : { icon, label: '' };
}

export const reportTiles = (report: ClientReport): readonly MoneyTile[] => [
  { label: 'Charges total', amount: report.owing_reconciled, icon: 'receipt-outline' },
  { label: 'Payments total', amount: report.total_paid, icon: 'card-outline' },
  balanceTile(report),
  ...comingTile(report.on_its_way),
];
