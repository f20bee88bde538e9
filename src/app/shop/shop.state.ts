import { AppConstants } from '@core/constants/app.constants';
import { BaseState, createSlice, sessionSlice } from '@core/state/slice';

/** The store that a client sees. */
export const storeState = sessionSlice(() =>
  createSlice(BaseState, { timeRefresh: AppConstants.TIME_REFRESH_3MINS }),
);
