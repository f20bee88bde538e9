import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { rowClient } from '@app/finances/row-client';

/** Returns a payment as the business has recorded it, or else as the provider describes it. */
export function toPaymentFields(row: ServerRecord, client: ClientModel): object {
  const { id, category_id, payment_formatted_trans } = row;
  const recorded = payment_formatted_trans as ServerRecord | undefined;
  const described = { ...row, is_payment: true, description: row['description'] || row['notes'] };
  return { ...(recorded ?? described), id, category_id, client: rowClient(recorded ?? row, client) };
}
