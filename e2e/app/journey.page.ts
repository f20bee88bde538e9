import { Component, inject } from '@angular/core';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaypalService } from '@app/gateways/paypal/paypal.service';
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
      navParams.state = state;
      return nav.navigateForward(path);
    };
    Object.assign(window, { openPage });
  }
}
