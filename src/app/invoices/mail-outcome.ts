import type { ServerRecord } from '@core/data/reply';
import { toBoolean } from '@core/records/base-model-helpers';

/** The result for a single emailed invoice. The service returns results as a list or by id. */
export const mailIn = ({ details }: ServerRecord): ServerRecord =>
  Object.values((details ?? {}) as Readonly<Record<string, ServerRecord>>)[0] ?? {};

/** Whether the invoice was emailed. The request can succeed without that. */
export const isSent = (payload: ServerRecord): boolean =>
  Boolean(payload['success']) && toBoolean(mailIn(payload)['is_sent']);
