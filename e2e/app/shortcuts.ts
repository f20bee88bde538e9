import type { Injector } from '@angular/core';
import { Subject } from 'rxjs';
import { type PushEvent, PushPlugin } from '@core/device/push-plugin';
import { PushService } from '@core/device/push.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';

/** What tests can do in the app that a browser can't. */
export const shortcuts = (injector: Injector) => ({
  /** Opens a page with the navigation state that another page would pass. */
  openPage: (path: string, state: Readonly<Record<string, unknown>>): Promise<boolean> => {
    injector.get(NavParamsService).state = state;
    return injector.get(NavService).navigateForward(path);
  },
  /** Simulates a tap on a notification about an event, with only the notifications plugin of a phone. */
  tapNotification: async (event_id: string): Promise<void> => {
    const [plugin, notifications] = [injector.get(PushPlugin), new Subject<PushEvent>()];
    const answers = { askPermission: true, isAllowed: true, register: null, subscribe: null };
    for (const [name, answer] of Object.entries(answers))
      Object.assign(plugin, { [name]: () => Promise.resolve(answer) });
    Object.assign(plugin, { isAvailable: () => true, events: () => notifications });
    await injector.get(PushService).onInit();
    notifications.next({ kind: 'notification', data: { event_id } });
  },
});
