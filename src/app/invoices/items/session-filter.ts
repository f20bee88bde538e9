import type { ServerRecord } from '@core/data/reply';
import { toDay } from '@core/records/days';

/** What narrows and sorts a client's sessions and classes. */
export interface SessionFilter {
  readonly fromDate: string;
  readonly toDate: string;
  readonly sortBy: string;
}

export const NO_FILTER: SessionFilter = { fromDate: '', toDate: '', sortBy: '' };

/** The filter as the service takes it: whole days, and only with both ends. */
export function toRequest({ fromDate, toDate, sortBy }: SessionFilter): ServerRecord {
  const [from, to] = [toDay(fromDate), toDay(toDate)];
  return {
    ...(from && to && { date_filter: { from: `${from} 00:00:01`, to: `${to} 23:59:59` } }),
    ...(sortBy && { sortby: sortBy }),
  };
}

export const countOf = (filter: SessionFilter): number => Object.keys(toRequest(filter)).length;
