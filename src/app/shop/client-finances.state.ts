import type { ServerRecord } from '@core/data/reply';
import { ListState, createSlice, markStale, sessionSlice } from '@core/state/slice';
import type { Purchases } from './my-purchases/purchases';

/** Reload on every visit, and show the previous data until then. */
const reloadOnVisit = { timeRefresh: 0 };

/** The signed-in client's payment method, in a single row. */
export const ownMethods = sessionSlice(() => createSlice(ListState<ServerRecord>, reloadOnVisit), {
  money: markStale,
});

/** The signed-in client's purchases, in a single row. */
export const ownPurchases = sessionSlice(() => createSlice(ListState<Purchases>, reloadOnVisit), {
  money: markStale,
});
