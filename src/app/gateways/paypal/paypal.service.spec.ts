/*
 * Tests PayPal payments from the order to the confirmed outcome, with a fake browser window and
 * fake replies. `watch` emits the pages that the checkout loads, and its completion means that the
 * client closed the window. `replies` decides what each request returns, and `sent` records the
 * requests in order, so some replies depend on how many were sent before. The clock is fake as
 * well, so a payment settles only while `finish` or the test itself advances the time.
 */
import { TestBed } from '@angular/core/testing';
import { EmptyError, type Observable, of, throwError } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { DeviceService } from '@core/device/device.service';
import { PageBrowser } from '@core/device/page-browser';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { environment } from '@environment';
import { PaypalService } from './paypal.service';

const { BASE_URL, PAYPAL_URL } = environment;
const ORDER = {
  order_id: '31',
  amount: 16.99,
  currency: 'AUD',
  return_url: `${BASE_URL}/pay/done`,
  cancel_url: `${BASE_URL}/pay?cancel=true`,
  paypal_email: 'shop@example.com',
};

describe('PaypalService', () => {
  const browser = {
    prepare: vi.fn(),
    giveUp: vi.fn(),
    watch: vi.fn<(address: string) => Observable<string>>(),
  };
  let isIOS: boolean;
  let paypal: PaypalService;
  /** Replies of the service, by the last part of the request's name. */
  let replies: Record<string, () => unknown>;
  let sent: string[];

  beforeEach(() => {
    // The service pauses for two seconds between checks, and for up to two minutes in all.
    vi.useFakeTimers();
    vi.clearAllMocks();
    isIOS = false;
    TestBed.configureTestingModule({
      providers: [
        { provide: PageBrowser, useValue: browser },
        { provide: DeviceService, useValue: { getInfo: async () => ({ isIOS }) } },
      ],
    });
    paypal = TestBed.inject(PaypalService);
    sent = [];
    // By default, the order is accepted, the first check confirms the payment, and cancelling
    // works.
    replies = { setup_order: () => ORDER, check_pay: () => 1, cancel_order: () => ({ success: true }) };
    // Replies are looked up without the common prefix, so `client_pay_pall_check_pay` uses
    // `check_pay`. An Error makes the request fail, and 'over' gives the empty reply of an ended
    // session.
    vi.spyOn(paypal, 'hapiSet').mockImplementation((code) => {
      const name = code.replace('client_pay_pall_', '');
      sent.push(name);
      const payload = replies[name]?.();
      if (payload instanceof Error) return throwError(() => payload);
      return of<Reply>(payload === 'over' ? {} : { message: code, result: { [code]: payload } });
    });
  });
  afterEach(() => vi.useRealTimers());

  // Advances the clock a second at a time until the work settles. Both outcomes end the loop, and
  // returning `work` passes a rejection on to the test.
  const finish = async <T>(work: Promise<T>): Promise<T> => {
    let isRunning = true;
    const end = () => (isRunning = false);
    work.then(end, end);
    while (isRunning) await vi.advanceTimersByTimeAsync(1000);
    return work;
  };

  /** Pays while the checkout loads these pages. Then the client closes it. */
  const pay = (...pages: readonly string[]) => {
    // The first page is the checkout's own address. It contains "done" in the item's name and in
    // the return address, so these tests would fail if the tracker didn't skip it.
    browser.watch.mockImplementation((address) => of(address, ...pages));
    return finish(paypal.paynowPayment({ name: 'Paid & done', amount: '16.99' }));
  };
  const outcomeOf = (status: string) => ({ type: 'paynow', orderId: '31', status });

  // The same two pages, `/x` and then the return address, are cancelled elsewhere but paid on an
  // iPhone, where redirects may come first. A checkout closed on `/webapps/done` counts as paid,
  // because the tracker remembers having seen "done".
  it.each<[title: string, pages: readonly string[], isIPhone: boolean, isCancelled: boolean]>([
    ['returned as paid', [`${PAYPAL_URL}/pay`, ORDER.return_url], false, false],
    ['returned as cancelled', [`${PAYPAL_URL}/pay`, ORDER.cancel_url], false, true],
    ['was closed right away', [], false, true],
    ['was closed on its last page', [`${PAYPAL_URL}/webapps/done`], false, false],
    ['left its last page for another one', [`${PAYPAL_URL}/webapps/done`, `${BASE_URL}/x`], true, false],
    ['left PayPal for another page', [`${BASE_URL}/x`, ORDER.return_url], false, true],
    ['first left PayPal for another page, on an iPhone', [`${BASE_URL}/x`, ORDER.return_url], true, false],
    ['returned to the login, on an iPhone', [`${BASE_URL}/login`, ORDER.return_url], true, true],
  ])('detects the result of a checkout that %s', async (_, pages, isIPhone, isCancelled) => {
    isIOS = isIPhone;
    // The service is notified of the payment a little later.
    replies['check_pay'] = () => sent.length > 3 && !isCancelled;
    // The order and two checks make three requests, so the third check is the first that can
    // confirm the payment.
    expect(await pay(...pages)).toEqual(outcomeOf(isCancelled ? 'canceled' : 'success'));
    expect(sent.includes('cancel_order')).toBe(isCancelled);
  });

  it.each<[title: string, reply: unknown]>([
    ['that it is unpaid', 0],
    ['an empty reply', undefined],
    ['an error', { error: 'Closed' }],
    ['no reply', new Error('Offline')],
  ])('reports a failed payment if the service sends %s', async (_, reply) => {
    replies['check_pay'] = () => reply;
    // The fake timers also replace `Date`, so this measures the simulated time.
    const begin = Date.now();
    expect(await pay(ORDER.return_url)).toEqual(outcomeOf('failed'));
    // One check and 60 rechecks make 61, with 60 pauses of 2000 ms between them: 120,000 ms.
    expect(sent.filter((code) => code === 'check_pay')).toHaveLength(61);
    expect(Date.now() - begin).toBeGreaterThanOrEqual(120_000);
  });

  it("reports why a paid item wasn't delivered, but not with the next payment", async () => {
    // An object is truthy, so the payment still counts as confirmed. Each check overwrites the
    // stored problem, which keeps it out of the next payment.
    replies['check_pay'] = () => ({ problem: 'Cancelled' });
    expect(await pay(ORDER.return_url)).toEqual({ ...outcomeOf('success'), problem: 'Cancelled' });
    replies['check_pay'] = () => true;
    expect(await pay(ORDER.return_url)).toEqual(outcomeOf('success'));
  });

  it("doesn't cancel a paid order if the page is closed right after paying", async () => {
    expect(await pay()).toEqual(outcomeOf('success'));
    expect(sent).not.toContain('cancel_order');

    sent = [];
    // The service refuses to cancel, which means that the order was paid. Four checks fail first,
    // then the cancellation is refused, and the fifth check confirms the payment.
    replies['cancel_order'] = () => ({ error: 'Paid' });
    replies['check_pay'] = () => sent.includes('cancel_order');
    expect(await pay()).toEqual(outcomeOf('success'));
  });

  it('stops waiting when the session ends', async () => {
    // An ended session must not count as unpaid, or the service would go on checking for two
    // minutes.
    replies['check_pay'] = () => 'over';
    await expect(pay(ORDER.return_url)).rejects.toThrow(EmptyError);
  });

  it.each<[title: string, order: object]>([
    ['was rejected', { error: 'Closed' }],
    ['costs nothing', { ...ORDER, amount: 0 }],
    ['has no number', { ...ORDER, order_id: undefined }],
  ])("doesn't open the checkout for an order that %s", async (_, order) => {
    replies['setup_order'] = () => order;
    // The outcome has no `orderId`, because no order was accepted.
    expect(await pay()).toEqual({ type: 'paynow', status: 'failed' });
    expect(browser.watch).not.toHaveBeenCalled();
    expect(browser.giveUp).toHaveBeenCalled();
  });

  it('opens its window during the tap, then loads the order in it', async () => {
    browser.watch.mockReturnValue(of(ORDER.return_url));
    const paying = paypal.classPayment({ bookClassId: '4' });
    // Nothing has been awaited yet. Browsers may block a window that is opened after the tap has
    // been handled.
    expect(browser.prepare).toHaveBeenCalled();
    expect(await finish(paying)).toMatchObject({ status: 'success' });
    const [address] = browser.watch.mock.lastCall ?? [''];
    const { searchParams } = new URL(address);
    expect(searchParams.get('amount')).toBe('16.99');
    expect(searchParams.get('return')).toBe(ORDER.return_url);
    // A class payment has no name, so the field is left out instead of being sent empty.
    expect(searchParams.has('item_name')).toBe(false);
  });

  it('closes its empty window to ask a question, and opens it again with the answer', async () => {
    browser.watch.mockReturnValue(of(ORDER.return_url));
    const ask = vi.spyOn(TestBed.inject(AlertService), 'ask').mockImplementation(async ({ inTap }) => {
      // The window must be closed before the question appears. Clearing `prepare` then drops the
      // opening from the first tap, so the count of 1 below is for the answer alone.
      expect(browser.giveUp).toHaveBeenCalledTimes(1);
      browser.prepare.mockClear();
      inTap?.();
      return 'yes';
    });
    // The first request gets the question. Once it has been asked, the repeated request gets the
    // order.
    replies['setup_order'] = () => (ask.mock.calls.length ? ORDER : { error: 'Booked', is_question: 1 });
    const paying = paypal.sessionPayment({ bookSessionData: {} }, (payload) =>
      payload['is_question'] ? { message: 'Again?' } : null,
    );
    expect(await finish(paying)).toMatchObject({ status: 'success' });
    expect(browser.prepare).toHaveBeenCalledTimes(1);
  });

  it('allows one payment at a time, with a message while the first is being confirmed', async () => {
    const danger = vi.spyOn(TestBed.inject(ToastService), 'danger');
    browser.watch.mockReturnValue(of(ORDER.return_url));
    // The order and five checks make six requests, so the payment is confirmed after four pauses,
    // at about eight seconds.
    replies['check_pay'] = () => sent.length > 5;
    const first = paypal.classPayment({ bookClassId: '4' });
    // The first payment has no order yet, so this counts as a double tap and shows no message.
    expect(await paypal.classPayment({ bookClassId: '4' })).toBeUndefined();
    expect(danger).not.toHaveBeenCalled();
    // After three seconds the first payment has its order and is waiting between two checks, so
    // another attempt now gets the message.
    await vi.advanceTimersByTimeAsync(3000);
    expect(await paypal.classPayment({ bookClassId: '5' })).toBeUndefined();
    expect(danger).toHaveBeenCalledWith(expect.stringContaining('still being confirmed'));
    expect(await finish(first)).toEqual({ ...outcomeOf('success'), type: 'class' });
    expect(sent.filter((code) => code === 'setup_order')).toHaveLength(1);
  });
});
