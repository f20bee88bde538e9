/*
 * Groups two separate `BaseState` instances in one object, built by `sessionSlice`'s factory.
 */
import { BaseState, sessionSlice } from '@core/state/slice';

/** The signed-in user's settings. */
class ProfileState {
  readonly personal = new BaseState();
  readonly notifications = new BaseState();
}

export const profileState = sessionSlice(() => new ProfileState());
