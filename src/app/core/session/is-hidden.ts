import { inject } from '@angular/core';
import { Router } from '@angular/router';
import type { ClientSettingsModel } from '@core/people/client-settings.model';
import { StateService } from '@core/state/state.service';
import { UserService } from './user.service';

export type HideSwitch = Extract<keyof ClientSettingsModel, `hide_${string}`>;

/** For guards: whether the business hides from its clients what this switch is for, which the app may have yet to learn. */
export async function isHidden(name: HideSwitch): Promise<boolean> {
  const { globalState } = inject(StateService);
  const users = inject(UserService);
  // Who opens an address hasn't come by a menu, which would know what is hidden by now.
  const isFromMenu = inject(Router).navigated;
  await (isFromMenu ? users.getClientSettings() : users.refreshClientSettings()).catch(() => null);
  return Boolean(globalState.clientSettings()[name]);
}
