import type { ServerRecord } from '@core/data/reply';

const TITLE = 'data-original-title="';

/** Details that only the provider has. The icon beside the amount contains the explanation of a refund. */
export function ezidebitPaymentFields(row: ServerRecord): object {
  const { status, status_tooltip, is_deleteable, refund_data } = row;
  const amount = String(row['amount'] ?? '');
  const start = amount.indexOf(TITLE);
  const isRefunded = Boolean(refund_data) && start >= 0 && amount.includes('fa-undo');
  return {
    is_ezidebit: true,
    status,
    status_tooltip,
    is_deleteable,
    ...(isRefunded && {
      refund_data,
      refunded_tooltip: amount.slice(start + TITLE.length, amount.lastIndexOf('"')),
    }),
  };
}
