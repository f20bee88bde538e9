import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { rowClient } from '@app/finances/row-client';

/** A payment as the business's books have it, or as its provider tells it as long as they don't. */
export function toPaymentFields(row: ServerRecord, client: ClientModel): object {
  const { id, category_id, payment_formatted_trans } = row;
  const known = payment_formatted_trans as ServerRecord | undefined;
  const told = { ...row, is_payment: true, description: row['description'] || row['notes'] };
  return { ...(known ?? told), id, category_id, client: rowClient(known ?? row, client) };
}
