/*
 * Defines the filter for the list of payments, turns it into request fields and counts how many of
 * its fields are in use.
 */
import type { ServerRecord } from '@core/data/reply';
import { toDay } from '@core/records/days';

export interface PaymentFilter {
  readonly category_id: string;
  /** Empty for all clients. */
  readonly selectedClientIds: readonly string[];
  readonly selectedTrainerIds: readonly string[];
  readonly fromDate: string | null;
  readonly toDate: string | null;
}

export const NO_FILTER: PaymentFilter = {
  category_id: '',
  selectedClientIds: [],
  selectedTrainerIds: [],
  fromDate: null,
  toDate: null,
};

/** The filter as request fields: whole days, and only the lists in which something is selected. */
export function toRequest(filter: PaymentFilter): ServerRecord {
  // Compared by identity: a copy with the same empty values would go on and send `filter_from` and
  // `filter_to` as null instead of no fields at all.
  if (filter === NO_FILTER) return {};
  const { category_id, selectedClientIds, selectedTrainerIds, fromDate, toDate } = filter;
  const [from, to] = [toDay(fromDate), toDay(toDate)];
  // The same day in both dates covers that day from 00:00:01 to 23:59:59. Spreading 0 or '' adds
  // no keys, which is how empty selections drop out.
  return {
    filter_from: from ? `${from} 00:00:01` : null,
    filter_to: to ? `${to} 23:59:59` : null,
    ...(selectedClientIds.length && { filter_client_ids: selectedClientIds }),
    ...(selectedTrainerIds.length && { filter_trainers_ids: selectedTrainerIds }),
    ...(category_id && { filter_categories_ids: [category_id] }),
  };
}

/**
 * Counts fields, not selected entries: two clients and a from date give 2. Null, '' and an empty
 * list don't count.
 */
export const activeFilterCount = (filter: PaymentFilter): number =>
  Object.values(filter).filter((value: PaymentFilter[keyof PaymentFilter]) => value?.length).length;
