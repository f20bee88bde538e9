/*
 * Puts two payment services and two functions on `window`, where code outside Angular can reach
 * them. The services are injected in the constructor, as `inject` needs an injection context and
 * the functions run later, without one.
 */
import { Component, inject } from '@angular/core';
import { Subject } from 'rxjs';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaypalService } from '@app/gateways/paypal/paypal.service';
import { type PushEvent, PushPlugin } from '@core/device/push-plugin';
import { PushService } from '@core/device/push.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';

/** Shows nothing but that it is there. */
@Component({ selector: 'app-journey', template: `<main class="ion-page"><h1>Journey</h1></main>` })
export default class JourneyPage {
  constructor() {
    Object.assign(window, { gateway: inject(PaymentGatewayService), paypal: inject(PaypalService) });
    const [navParams, nav] = [inject(NavParamsService), inject(NavService)];
    /** Opens a page with what another one would hand over. */
    const openPage = (path: string, state: Readonly<Record<string, unknown>>) => {
      // Set before navigating, so that the state is already there when the new page reads it.
      navParams.state = state;
      return nav.navigateForward(path);
    };
    /** Somebody taps a notification about an event, on a phone that has nothing but those. */
    const [plugin, push, notifications] = [inject(PushPlugin), inject(PushService), new Subject<PushEvent>()];
    const tapNotification = async (event_id: string) => {
      // Each name becomes a method of the plugin that resolves to its answer: `isAllowed()` gives
      // a promise of true.
      const answers = { askPermission: true, isAllowed: true, register: null, subscribe: null };
      for (const [name, answer] of Object.entries(answers))
        Object.assign(plugin, { [name]: () => Promise.resolve(answer) });
      Object.assign(plugin, { isThere: () => true, events: () => notifications });
      // A Subject doesn't replay, so an event sent before `onInit` has finished could be missed.
      await push.onInit();
      notifications.next({ kind: 'notification', data: { event_id } });
    };
    Object.assign(window, { openPage, tapNotification });
  }
}
