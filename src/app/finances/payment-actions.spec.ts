/*
 * Tests what users notice of the payment actions: the entries shown, the questions asked and the
 * messages after a failure. The first three tests set up `TestBed` with fakes for the permission,
 * the alert, the toast or the HTTP backend, so the real `PaymentActions` runs between them. The
 * remaining tests need no injection and check the refund questions, the reading of transaction
 * rows and the request made from a payment filter.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { BusinessService } from '@core/people/business.service';
import { toRequest } from './payments/payment-filter';
import { PaymentActions } from './payment-actions.service';
import { PaymentModel } from './payment.model';
import { PaymentTypeModel } from './payment-type.model';
import { refundQuestion } from './refund-question';
import { TransactionModel } from './transaction.model';

describe('payment actions', () => {
  // Each row holds the payment type, more fields, the permission and the expected entries in menu
  // order. With 15 of 20 refunded, Refund is still offered; with 20 of 20, or with `refunded` set
  // and no amount, it isn't. The two direct debit card types allow only Edit.
  it.each<[string, object, isAllowed: boolean, shown: string]>([
    ['cash', {}, true, 'Edit Remove'],
    ['stripe', {}, true, 'Edit Refund Remove'],
    ['gocardless', { status: 'pending' }, true, 'Edit Remove'],
    ['gocardless', { status: 'Cancelled', status_tooltip: 'Nothing came.' }, true, 'Edit Remove'],
    ['stripe', { refunded: 1 }, true, 'Edit Remove'],
    ['stripe', { refunded: 1, refunded_amount: 20, amount: 20 }, true, 'Edit Remove'],
    ['stripe', { refunded: 1, refunded_amount: 15, amount: 20 }, true, 'Edit Refund Remove'],
    ['ezidebit_credit_card', {}, true, 'Edit'],
    ['debitsuccess_credit_card', {}, true, 'Edit'],
    ['stripe', {}, false, ''],
  ])(
    'shows the actions for a payment: %s %j, with the right to take payments: %s',
    (value, fields, isAllowed, shown) => {
      TestBed.configureTestingModule({
        providers: [
          provideRouter([]),
          { provide: BusinessService, useValue: { trainerAllowed: () => isAllowed } },
        ],
      });
      // The payment gets both the id and the model of its type, just as `getPayment` supplies
      // them.
      const type = new PaymentTypeModel({ value, title: value });
      const payment = new PaymentModel({ id: '1', type_id: value, type, ...fields });
      const [edit, refunded, removed] = [vi.fn(), vi.fn(), vi.fn()];
      // Hiding the receipt entries keeps them out of the table, which then lists only what depends
      // on the payment and the permission.
      const actions = TestBed.inject(PaymentActions).menu(payment, {
        edit,
        refunded,
        removed,
        isHideReceipt: true,
      });
      const texts = actions.filter(({ isShown }) => isShown).map(({ text }) => text);
      expect(texts.join(' ')).toBe(shown);
    },
  );
});

// The patterns match the end of the refund question and the provider's warning on removal. A null
// skips the refund for that type. Cash has no provider, so its whole question is matched from
// start to end.
it.each([
  ['stripe', /s Card\?$/, /not be refunded on Stripe's side/],
  ['gocardless', /s bank account\?$/, /not be refunded on GoCardless's side/],
  ['paypal', null, /not be refunded on PayPal's side/],
  ['cash', null, /^Are you sure you want to remove this payment\?$/],
])('says where the money goes if a payment is refunded or removed: %s', async (type_id, refund, remove) => {
  // Answering 'no' stops each action at its question, so only the wording is tested and no request
  // has to be answered.
  const ask = vi.fn<(question: { readonly message: string }) => Promise<'no'>>().mockResolvedValue('no');
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: AlertService, useValue: { ask } }],
  });
  const actions = TestBed.inject(PaymentActions);
  const payment = new PaymentModel({ id: '7', type_id });
  if (refund) {
    await actions.refund(payment);
    // Has to be checked before `remove` asks its own question, as `lastCall` holds only the latest
    // one.
    expect(ask.mock.lastCall?.[0].message).toMatch(refund);
  }
  await actions.remove(payment);
  expect(ask.mock.lastCall?.[0].message).toMatch(remove);
});

// With status 200 the service itself refuses, and its own text is shown. Status 500 is a failed
// request and gets the general `refused` text, while 401 must show only that the session has
// expired.
it.each([
  [200, 'No email address has been set for this client'],
  [401, 'Login session has expired. Please log in again.'],
  [500, 'Unable to send this receipt to client. Please try again!'],
])('shows why a receipt was not sent: status %s', async (status, text) => {
  const danger = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', children: [] }]),
      provideHttpClientTesting(),
      { provide: AlertService, useValue: { ask: () => Promise.resolve('yes') } },
      { provide: ToastService, useValue: { danger } },
    ],
  });
  // Not awaited here, because the promise can't settle until the request below has been answered.
  const sent = TestBed.inject(PaymentActions).emailReceipt(new PaymentModel({ id: '7' }));
  const http = TestBed.inject(HttpTestingController);
  // The request is sent only after the question has been answered asynchronously, so `expectOne`
  // is retried until it finds it.
  const request = await vi.waitFor(() => http.expectOne(({ url }) => url.endsWith('/email_receipt/')));
  request.flush(status === 200 ? { error: text } : '', { status, statusText: 'No' });
  expect(await sent).toBe(false);
  expect(danger).toHaveBeenLastCalledWith(text);
});

// Covers three wordings without a name: only an amount owed, something sold with nothing left to
// owe, and something sold with an amount owed.
it.each([
  [{ owed: '$5.00' }, 'The client will then owe <b>$5.00</b> in total.'],
  [{ sold: 'Yoga', is_over: 1 as const }, 'If you keep the charge, the client will owe <b>nothing</b>.'],
  [{ sold: 'Yoga', owed: '$5.00' }, 'If the client keeps it, they will owe <b>$5.00</b> in total.'],
])('a refund question without a client name is still a sentence: %j', (after, text) =>
  expect(refundQuestion(after)?.message).toContain(text),
);

// An empty list differs from a missing one. `[]` is truthy, so `booked` is passed on and the
// button says 'End it'; undefined leaves the key out and gives 'Take it back'.
it.each([
  [undefined, 'Take it back'],
  [[], 'End it'],
])('a refund ends a package or membership, and takes anything else back: %j', (booked, yes) =>
  expect(refundQuestion({ sold: 'Gold', ...(booked && { booked }) })?.yes).toBe(yes),
);

it("reads the provider's explanations of a payment", () => {
  // The explanation is in an attribute of the markup, so `statusMessage` has to be 'No funds' and
  // not the visible 'Failed'.
  const status = 'Failed <i class="sign" data-original-title="No funds"></i>';
  // The tooltip must lose its double quotes, and an amount with words after the number must be
  // recognised as text.
  const row = new TransactionModel({ status, refunded_tooltip: '"$5.00" given back', amount: '$5 or so' });
  expect([row.statusMessage, row.refunded_tooltip, row.isAmountText]).toEqual([
    'No funds',
    '$5.00 given back',
    true,
  ]);
  // Underscores in a status are shown as spaces.
  expect(new TransactionModel({ status: 'Fatal_dishonour' }).status).toBe('Fatal dishonour');
});

it('filters payments by whole days and only by what was selected', () => {
  // Shows two ways to leave something out: the empty trainer list adds no trainer filter to the
  // request, while the open end date is sent as null. The start date becomes one second past
  // midnight, and the single category is wrapped in a list.
  const filter = { category_id: '4', selectedClientIds: ['1', '2'], selectedTrainerIds: [] };
  expect(toRequest({ ...filter, fromDate: '2024-03-01', toDate: null })).toEqual({
    filter_from: '2024-03-01 00:00:01',
    filter_to: null,
    filter_client_ids: ['1', '2'],
    filter_categories_ids: ['4'],
  });
});
