import { RefusedRead, payloadOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';

/** The settings that a read brought. Without any it is no answer: saved, they would all be turned off. */
export function wholeOf(reply: Reply): ServerRecord {
  const settings = payloadOf<ServerRecord>(reply);
  if (!Object.keys(settings).length) throw new RefusedRead('');
  return settings;
}
