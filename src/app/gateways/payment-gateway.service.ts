import { Injectable } from '@angular/core';
import { GatewaySettingRequests } from './gateway-requests';

/** The way to everything that the payment providers know. */
@Injectable({ providedIn: 'root' })
export class PaymentGatewayService extends GatewaySettingRequests {}
