import { TestBed } from '@angular/core/testing';
import { sentBy } from '@core/data/sent-by';
import { ModalService } from '@core/feedback/modal.service';
import { PaymentGatewayService } from './payment-gateway.service';

it("loads a client's payments in steps of 20", () => {
  TestBed.configureTestingModule({ providers: [{ provide: ModalService, useValue: {} }] });
  expect(sentBy(PaymentGatewayService, (gateways) => gateways.getPastPayments('1', 20))).toEqual([
    'get/past_clientpay_payments',
    { cid: '1', offset: 20, limit: 20 },
  ]);
});
