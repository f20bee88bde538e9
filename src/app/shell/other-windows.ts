import { inject } from '@angular/core';
import { debounceTime, filter, fromEvent, of, switchMap, timer } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { AlertService } from '@core/feedback/alert.service';
import { releaseWindow } from '@core/page/held-window';
import { markup } from '@core/records/markup';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';

const { SWITCHING_KEY, TOKEN_KEY } = AppConstants;

/** Between a session's end and the next one's beginning, where the other window has both at hand. */
const PAUSE = 300;
/** For the service to answer who comes next. */
const SWITCH_TIME = 60_000;

/**
 * All windows of a browser share one session: what this one shows must not outlast it. Where the same person has gone on as
 * somebody else, the user is told first, as something may be half written here.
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
          message: markup`You have gone on as ${first} ${last} of <b>${business_name}</b> in another window, and this one follows. What isn't saved here can't be saved any more.`,
        });
      }
      releaseWindow();
      location.assign('/');
    });
}
