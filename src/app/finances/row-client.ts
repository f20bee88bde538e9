import type { ServerRecord } from '@core/data/reply';
import { ClientModel } from '@core/people/client.model';

export interface RowOfClient {
  readonly client_id?: string;
  readonly client_name?: string;
}

/** Rows of a removed client still have the client's name. */
export const formerClient = ({ client_id: id, client_name: first }: RowOfClient): ClientModel | undefined =>
  first ? new ClientModel({ id, first }) : undefined;

/** The client that a row is about, who may be a family member other than the payer. */
export function rowClient({ client_id, client_name }: ServerRecord, payer: ClientModel): ClientModel {
  const isOther = client_id && client_name && client_id !== payer.id;
  return isOther ? new ClientModel({ id: client_id, full_name: client_name }) : payer;
}
