import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import type { Observable } from 'rxjs';
import { sentBy } from '@core/data/sent-by';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientModel } from '@core/people/client.model';
import { RecurringPaymentService } from './recurring-payment.service';

const ANY = { any: 'field' };

describe('RecurringPaymentService', () => {
  it.each<[string, object, (service: RecurringPaymentService) => Observable<unknown>]>([
    ['get/recurring_payments', { offset: 20, limit: 20, cid: '1' }, (s) => s.getRecurringPayments('1', 20)],
    ['get/recurring_payments', { offset: 0, limit: 20 }, (s) => s.getRecurringPayments(null, 0)],
    ['set/recurring_payment', ANY, (s) => s.addRecurringPayment(ANY)],
    ['set/manage_recurring_payment', { id: '3', mode: 'delete' }, (s) => s.deleteRecurringPayment('3')],
    ['set/manage_recurring_payment', { id: '3', mode: 'cancel' }, (s) => s.cancelRecurringPayment('3')],
    ['set/manage_recurring_payment', { id: '3', mode: 'resume' }, (s) => s.resumeRecurringPayment('3')],
    [
      'set/manage_recurring_payment',
      { id: '3', mode: 'pause', set_pause_dates: false },
      (s) => s.pauseRecurringPayment('3', false, 'today', '5'),
    ],
    [
      'set/manage_recurring_payment',
      { id: '3', mode: 'pause', set_pause_dates: true, pause_from_id: 'today', pause_to_id: '5' },
      (s) => s.pauseRecurringPayment('3', true, 'today', '5'),
    ],
    [
      'set/recurring_payment_amount',
      { id: '3', payment_amount: 9.5 },
      (s) => s.saveRecurringPaymentAmount('3', 9.5),
    ],
    [
      'set/recurring_payment_category',
      { id: '3', payment_category_id: '4' },
      (s) => s.saveRecurringPaymentCategory('3', '4'),
    ],
    ['get/payments_periods_dates', { rec_payment_id: '3' }, (s) => s.getRecurringPeriods('3')],
    [
      'set/recurring_payment_list',
      { id: '3', mode: 'save', new_price: 9.5 },
      (s) => s.savePaymentPeriodAmount('3', 9.5),
    ],
    ['set/recurring_payment_list', { id: '3', mode: 'delete' }, (s) => s.deletePaymentPeriod('3')],
    ['set/recurring_payment_list', { id: '3', mode: 'undelete' }, (s) => s.resumePaymentPeriod('3')],
    ['set/retry_charge', { item_id: '3' }, (s) => s.retryPaymentPeriod('3')],
  ])('sends %s %j', (path, fields, call) => {
    expect(sentBy(RecurringPaymentService, call)).toEqual([path, fields]);
  });

  it('resumes a payment only after "Yes", and escapes names in the question', async () => {
    const alert = { ask: vi.fn(() => Promise.resolve('yes')) };
    TestBed.configureTestingModule({
      providers: [
        provideHttpClientTesting(),
        { provide: AlertService, useValue: alert },
        { provide: ToastService, useValue: { info: vi.fn() } },
      ],
    });
    const http = TestBed.inject(HttpTestingController);
    const payments = TestBed.inject(RecurringPaymentService);
    const onResumed = vi.fn();
    const client = new ClientModel({ first: '<img src=x>', last: 'Doe' });
    alert.ask.mockResolvedValueOnce('closed');
    await payments.onResume({ id: '3' }, client, onResumed);
    expect(alert.ask).toHaveBeenCalledWith(
      expect.objectContaining({
        message: expect.stringContaining('for &lt;img src=x&gt; Doe?<br/>Starting'),
      }),
    );
    const done = payments.onResume({ id: '3' }, client, onResumed);
    (await vi.waitFor(() => http.expectOne(() => true))).flush({
      message: 'x',
      result: { x: { success: true } },
    });
    await done;
    expect(onResumed).toHaveBeenCalledTimes(1);
  });
});
