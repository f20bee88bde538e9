import { inject } from '@angular/core';
import { Router } from '@angular/router';
import type { ClientSettingsModel } from '@core/people/client-settings.model';
import { StateService } from '@core/state/state.service';
import { UserService } from './user.service';

export type HideSwitch = Extract<keyof ClientSettingsModel, `hide_${string}`>;

/** Don't wait longer for the settings, as a tap would seem to do nothing if the connection is down. */
const LONGEST_WAIT = 2000;

/**
 * For route guards: whether the business hides this page from its clients. Loads the settings first if
 * needed.
 */
export async function isHidden(name: HideSwitch): Promise<boolean> {
  const { globalState } = inject(StateService);
  const users = inject(UserService);
  // A page opened by its URL needs the latest settings, as the user hasn't come from a menu that knows them.
  const isFromMenu = inject(Router).navigated;
  const settings = isFromMenu ? users.getClientSettings() : users.refreshClientSettings();
  const patience = new Promise((done) => setTimeout(done, LONGEST_WAIT));
  await Promise.race([settings.catch(() => null), patience]);
  return Boolean(globalState.clientSettings()[name]);
}
