/*
 * Tests the booking flow with the real service from TestBed and replaced feedback services. One
 * test checks what the client is told after a PayPal checkout and what the flow returns, the other
 * that parked state is only handed back to the type of page that left it.
 */
import { TestBed } from '@angular/core/testing';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import type { PaypalOutcome } from '@app/gateways/paypal/paypal.service';
import { bookingsState } from '../bookings.state';
import { BookingFlow } from './booking-flow.service';

it("tells the client if a payment didn't lead to a booking", async () => {
  const alert = { tell: vi.fn() };
  const toast = { info: vi.fn(), danger: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: AlertService, useValue: alert },
      { provide: ModalService, useValue: {} },
      { provide: ToastService, useValue: toast },
    ],
  });
  // On its own, this outcome counts as booked: it has an order, its status is a success and it
  // names no problem.
  const paid = { type: 'class', orderId: '31', status: 'success' } as const;
  const pay = (outcome: PaypalOutcome) =>
    TestBed.inject(BookingFlow).payWithPaypal(async () => outcome, { ok: 'Booked', refused: 'Unable' });
  // The problem outweighs the successful status, so the result is false.
  expect(await pay({ ...paid, problem: 'Cancelled' })).toBe(false);
  expect(await pay(paid)).toBe(true);
  expect(alert.tell.mock.calls).toEqual([[{ header: 'Unable', message: 'Cancelled' }]]);
  expect([toast.danger.mock.calls, toast.info.mock.calls]).toEqual([[], [['Booked']]]);
});

it('only restores the state that the same page left for the store', () => {
  TestBed.configureTestingModule({ providers: [{ provide: ModalService, useValue: {} }] });
  const flow = TestBed.inject(BookingFlow);
  const params = TestBed.inject(NavParamsService);
  const visit = { event: { id: '5' } };
  TestBed.inject(StateService).of(bookingsState).parked.set(visit);
  // The same state that the flow leaves in the navigation parameters on the way to the store.
  params.state = { bookingType: 'multi_class_booking' };
  expect(flow.enter('class_booking')).toBeNull();
  expect(flow.enter('multi_class_booking')).toBe(visit);
});
