/*
 * Converts the server's loosely typed Paysmart data into one record with fixed fields, so that its
 * users need no checks for missing parts.
 */
import type { ServerRecord } from '@core/data/reply';
import { type StoredMethod, storedMethod } from '../stored-method';

/** A client's payment method and payments at Paysmart. Lines and agreement are markup from the provider. */
export interface PaysmartRecord {
  readonly method: StoredMethod | null;
  readonly lines: readonly { readonly label: string; readonly text: string }[];
  readonly agreement: string;
  /**
   * True for any suspension date that isn't empty. The date is not compared with today.
   */
  readonly isSuspended: boolean;
}

const AGREEMENT = 'agreement';

export function paysmartRecord(data: ServerRecord): PaysmartRecord {
  const { clientpay_data, clientpay_paysmart_prepared_data: sent, clientpay_paysmart_data } = data;
  // Anything but an array counts as no rows, which gives empty `lines` and an empty `agreement`.
  // Of two rows named "Amount" and "agreement", the first becomes a line and the second's value
  // the agreement.
  const rows = Array.isArray(sent) ? (sent as readonly Record<'name' | 'value', string>[]) : [];
  return {
    method: storedMethod((clientpay_data ?? {}) as ServerRecord),
    lines: rows
      .filter(({ name }) => name !== AGREEMENT)
      .map(({ name, value }) => ({ label: name, text: value })),
    agreement: rows.find(({ name }) => name === AGREEMENT)?.value ?? '',
    isSuspended: Boolean((clientpay_paysmart_data as ServerRecord | null)?.['suspension_date']),
  };
}
