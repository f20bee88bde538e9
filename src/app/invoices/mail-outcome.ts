import type { ServerRecord } from '@core/data/reply';
import { toBoolean } from '@core/records/base-model-helpers';

/** What has become of the one invoice that was to be mailed. The service tells of each, as a list or by their ids. */
export const mailIn = ({ details }: ServerRecord): ServerRecord =>
  Object.values((details ?? {}) as Readonly<Record<string, ServerRecord>>)[0] ?? {};

/** Whether it went out: that the request was understood says nothing of it. */
export const isSent = (payload: ServerRecord): boolean =>
  Boolean(payload['success']) && toBoolean(mailIn(payload)['is_sent']);
