import { inject } from '@angular/core';
import { Router } from '@angular/router';
import type { ClientSettingsModel } from '@core/people/client-settings.model';
import { StateService } from '@core/state/state.service';
import { UserService } from './user.service';

export type HideSwitch = Extract<keyof ClientSettingsModel, `hide_${string}`>;

/** Without a connection a tap would seem to do nothing: then what is known has to do. */
const LONGEST_WAIT = 2000;

/** For guards: whether the business hides from its clients what this switch is for, which the app may have yet to learn. */
export async function isHidden(name: HideSwitch): Promise<boolean> {
  const { globalState } = inject(StateService);
  const users = inject(UserService);
  // Who opens an address hasn't come by a menu, which would know what is hidden by now.
  const isFromMenu = inject(Router).navigated;
  const settings = isFromMenu ? users.getClientSettings() : users.refreshClientSettings();
  const patience = new Promise((done) => setTimeout(done, LONGEST_WAIT));
  await Promise.race([settings.catch(() => null), patience]);
  return Boolean(globalState.clientSettings()[name]);
}
