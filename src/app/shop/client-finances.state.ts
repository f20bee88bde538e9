import type { ServerRecord } from '@core/data/reply';
import { ListState, createSlice, markStale, sessionSlice } from '@core/state/slice';
import type { Purchases } from './my-purchases/purchases';

/** Each visit loads them anew, over what was there. */
const each = { timeRefresh: 0 };

/** What the signed-in client has stored to pay with, in a single row. */
export const ownMethods = sessionSlice(() => createSlice(ListState<ServerRecord>, each), {
  money: markStale,
});

/** All that the signed-in client has bought, in a single row. */
export const ownPurchases = sessionSlice(() => createSlice(ListState<Purchases>, each), {
  money: markStale,
});
