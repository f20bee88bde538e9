import { Component, inject } from '@angular/core';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { PaypalService } from '@app/gateways/paypal/paypal.service';

/** Shows nothing but that it is there. */
@Component({ selector: 'app-journey', template: `<main class="ion-page"><h1>Journey</h1></main>` })
export default class JourneyPage {
  constructor() {
    Object.assign(window, { gateway: inject(PaymentGatewayService), paypal: inject(PaypalService) });
  }
}
