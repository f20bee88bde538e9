import { inject } from '@angular/core';
import { debounceTime, filter, fromEvent, of, switchMap, timer } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { AlertService } from '@core/feedback/alert.service';
import { releaseWindow } from '@core/page/held-window';
import { markup } from '@core/records/markup';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';

const { SWITCHING_KEY, TOKEN_KEY } = AppConstants;

/** The time between the end of a session and the start of the next one, if the other window can switch at once. */
const PAUSE = 300;
/** The longest time that a switch can take if the other window has to wait for the service. */
const SWITCH_TIME = 60_000;

/**
 * Reloads this window after the session has ended or changed in another one, as all windows of a browser share one
 * session. If the user has switched accounts, a message appears first, as this window may contain unsaved changes.
 */
export function followOtherWindows(): void {
  const alert = inject(AlertService);
  const state = inject(StateService);
  const storage = inject(StorageService);
  const isSwitching = () => !storage.getToken() && storage.getNativeStorage(SWITCHING_KEY) !== null;
  fromEvent<StorageEvent>(window, 'storage')
    .pipe(
      filter(({ key }) => key === null || key === TOKEN_KEY || key === SWITCHING_KEY),
      debounceTime(PAUSE),
      switchMap(() => (isSwitching() ? timer(SWITCH_TIME) : of(0))),
      filter(() => Boolean(state.globalState.user().id)),
    )
    .subscribe(async () => {
      const { person, business_name = '', first = '', last = '' } = storage.getUser();
      if (storage.getToken()) {
        if (person === state.globalState.user().person) return;
        await alert.tell({
          header: 'Account switched',
          message: markup`You've switched to ${first} ${last} of <b>${business_name}</b> in another window, so this window will switch too. Anything you haven't saved here can no longer be saved.`,
        });
      }
      releaseWindow();
      location.assign('/');
    });
}
