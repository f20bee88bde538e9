/*
 * Describes the date range and order of the session list and turns them into request fields, which
 * also give the number of active filters.
 */
import type { ServerRecord } from '@core/data/reply';
import { toDay } from '@core/records/days';

export interface SessionFilter {
  readonly fromDate: string;
  readonly toDate: string;
  readonly sortBy: string;
}

export const NO_FILTER: SessionFilter = { fromDate: '', toDate: '', sortBy: '' };

/** The filter as request fields: whole days, and only if both dates are set. */
export function toRequest({ fromDate, toDate, sortBy }: SessionFilter): ServerRecord {
  const [from, to] = [toDay(fromDate), toDay(toDate)];
  return {
    ...(from && to && { date_filter: { from: `${from} 00:00:01`, to: `${to} 23:59:59` } }),
    ...(sortBy && { sortby: sortBy }),
  };
}

/**
 * A date range counts once and an order once, so the result is between 0 and 2.
 */
export const activeFilterCount = (filter: SessionFilter): number => Object.keys(toRequest(filter)).length;
