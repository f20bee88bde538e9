import { BaseState, sessionSlice } from '@core/state/slice';

/** The settings of the person who is signed in. */
class ProfileState {
  readonly personal = new BaseState();
  readonly notifications = new BaseState();
}

export const profileState = sessionSlice(() => new ProfileState());
