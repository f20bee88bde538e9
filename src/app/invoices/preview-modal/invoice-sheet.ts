import type { ServerRecord } from '@core/data/reply';

/** The preview of an unsaved invoice from the service. Amounts may be missing. */
export interface InvoiceSheet {
  readonly invoice?: string;
  readonly prefix_invoice?: string | null;
  readonly logo?: string | null;
  readonly from?: string;
  readonly address?: {
    readonly address?: string | null;
    readonly city?: string | null;
    readonly state?: string | null;
    readonly zip?: string | null;
  } | null;
  readonly phone?: string | null;
  readonly email?: string | null;
  /** For example, the business's registration number. */
  readonly registration?: string;
  readonly reference?: string;
  readonly bill_to?: string;
  readonly client_invoice_address?: { readonly billing_address?: string | null } | null;
  readonly date?: string;
  readonly due_date?: string;
  readonly currency?: string;
  /** Markup. */
  readonly charges: readonly { readonly description?: string; readonly charge: string }[];
  /** Markup. */
  readonly message_notes?: string | null;
  readonly tax_name?: string | null;
  /** Whether the lines include the tax, as text. */
  readonly tax_text?: string | null;
  readonly tax?: string | number | null;
  readonly total: string | null;
  readonly paid_amount: string | null;
  /** Payments that the bank hasn't completed yet. */
  readonly on_its_way?: string;
  readonly total_amount_due: string | null;
  /** Markup. */
  readonly payment_details?: string | null;
}

/** The amount in a text such as "AUD 1,165.50" or "&#163;5.00", including separators. */
function amountIn(value: unknown): string | null {
  const text = String(value ?? '').replace(/&#?\w+;/g, ' ');
  return /-?\d+(?:[.,]\d+)*/.exec(text)?.[0] ?? null;
}

/** Removes the currency from the amounts, as the preview shows it only once. */
export function toSheet(record: ServerRecord): InvoiceSheet {
  const charges = Object.values((record['charges'] ?? {}) as Readonly<Record<string, ServerRecord>>);
  return {
    ...record,
    charges: charges.map((row) => ({ ...row, charge: String(row['charge'] ?? '').replace('&pound;', '') })),
    total: amountIn(record['total']),
    paid_amount: amountIn(record['paid_amount']),
    total_amount_due: amountIn(record['total_amount_due']),
  };
}

/** "14 Market Street, Fremantle, WA, 6160", without any missing parts. */
export const addressText = ({ address }: InvoiceSheet): string => {
  const { address: street, city, state, zip } = address ?? {};
  return [street, city, state, zip].filter(Boolean).join(', ');
};
