import { TestBed } from '@angular/core/testing';
import { EmptyError, type Observable, of, throwError } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { DeviceService } from '@core/device/device.service';
import { PageBrowser } from '@core/device/page-browser';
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
  /** What the service answers, by the end of each code. */
  let replies: Record<string, () => unknown>;
  let sent: string[];

  beforeEach(() => {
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
    replies = { setup_order: () => ORDER, check_pay: () => 1, cancel_order: () => ({ success: true }) };
    vi.spyOn(paypal, 'hapiSet').mockImplementation((code) => {
      const name = code.replace('client_pay_pall_', '');
      sent.push(name);
      const payload = replies[name]?.();
      if (payload instanceof Error) return throwError(() => payload);
      return of<Reply>(payload === 'over' ? {} : { message: code, result: { [code]: payload } });
    });
  });
  afterEach(() => vi.useRealTimers());

  const finish = async <T>(work: Promise<T>): Promise<T> => {
    let isRunning = true;
    const end = () => (isRunning = false);
    work.then(end, end);
    while (isRunning) await vi.advanceTimersByTimeAsync(1000);
    return work;
  };

  /** Pays while the checkout loads these pages, after which the client closes it. */
  const pay = (...pages: readonly string[]) => {
    browser.watch.mockImplementation((address) => of(address, ...pages));
    return finish(paypal.paynowPayment({ name: 'Paid & done', amount: '16.99' }));
  };
  const ended = (status: string) => ({ type: 'paynow', orderId: '31', status });

  it.each<[what: string, pages: readonly string[], isIPhone: boolean, isGivenUp: boolean]>([
    ['led back as paid', [`${PAYPAL_URL}/pay`, ORDER.return_url], false, false],
    ['led back as given up', [`${PAYPAL_URL}/pay`, ORDER.cancel_url], false, true],
    ['was closed at once', [], false, true],
    ['was closed on its last page', [`${PAYPAL_URL}/webapps/done`], false, false],
    ['led elsewhere from its last page', [`${PAYPAL_URL}/webapps/done`, `${BASE_URL}/x`], true, false],
    ['led elsewhere', [`${BASE_URL}/x`, ORDER.return_url], false, true],
    ['led elsewhere first, on an iPhone', [`${BASE_URL}/x`, ORDER.return_url], true, false],
    ['led to the login, on an iPhone', [`${BASE_URL}/login`, ORDER.return_url], true, true],
  ])('knows how a checkout ended that %s', async (_, pages, isIPhone, isGivenUp) => {
    isIOS = isIPhone;
    // The service hears of the payment a little later.
    replies['check_pay'] = () => sent.length > 3 && !isGivenUp;
    expect(await pay(...pages)).toEqual(ended(isGivenUp ? 'canceled' : 'success'));
    expect(sent.includes('cancel_order')).toBe(isGivenUp);
  });

  it.each<[what: string, reply: unknown]>([
    ['not yet', 0],
    ['nothing', undefined],
    ['a refusal', { error: 'Closed' }],
    ['a failure', new Error('Offline')],
  ])('calls nothing paid while the service says %s', async (_, reply) => {
    replies['check_pay'] = () => reply;
    const begin = Date.now();
    expect(await pay(ORDER.return_url)).toEqual(ended('failed'));
    expect(sent.filter((code) => code === 'check_pay')).toHaveLength(61);
    expect(Date.now() - begin).toBeGreaterThanOrEqual(120_000);
  });

  it('says why somebody has paid and got nothing for it, and not again with the next payment', async () => {
    replies['check_pay'] = () => ({ problem: 'Cancelled' });
    expect(await pay(ORDER.return_url)).toEqual({ ...ended('success'), problem: 'Cancelled' });
    replies['check_pay'] = () => true;
    expect(await pay(ORDER.return_url)).toEqual(ended('success'));
  });

  it('cancels nothing that has been paid, when the page is closed right after', async () => {
    expect(await pay()).toEqual(ended('success'));
    expect(sent).not.toContain('cancel_order');

    sent = [];
    replies['cancel_order'] = () => ({ error: 'Paid' });
    replies['check_pay'] = () => sent.includes('cancel_order');
    expect(await pay()).toEqual(ended('success'));
  });

  it('waits for nothing once the session is over', async () => {
    replies['check_pay'] = () => 'over';
    await expect(pay(ORDER.return_url)).rejects.toThrow(EmptyError);
  });

  it.each<[what: string, order: object]>([
    ['was refused', { error: 'Closed' }],
    ['costs nothing', { ...ORDER, amount: 0 }],
    ['has no number', { ...ORDER, order_id: undefined }],
  ])('opens no checkout for an order that %s', async (_, order) => {
    replies['setup_order'] = () => order;
    expect(await pay()).toEqual({ type: 'paynow', status: 'failed' });
    expect(browser.watch).not.toHaveBeenCalled();
    expect(browser.giveUp).toHaveBeenCalled();
  });

  it('opens its window in the tap itself, and leads it to the order', async () => {
    browser.watch.mockReturnValue(of(ORDER.return_url));
    const paying = paypal.classPayment({ bookClassId: '4' });
    expect(browser.prepare).toHaveBeenCalled();
    expect(await finish(paying)).toMatchObject({ status: 'success' });
    const [address] = browser.watch.mock.lastCall ?? [''];
    const { searchParams } = new URL(address);
    expect(searchParams.get('amount')).toBe('16.99');
    expect(searchParams.get('return')).toBe(ORDER.return_url);
    expect(searchParams.has('item_name')).toBe(false);
  });

  it('takes one payment at a time, and says so while the first one is being confirmed', async () => {
    const danger = vi.spyOn(TestBed.inject(ToastService), 'danger');
    browser.watch.mockReturnValue(of(ORDER.return_url));
    replies['check_pay'] = () => sent.length > 5;
    const first = paypal.classPayment({ bookClassId: '4' });
    expect(await paypal.classPayment({ bookClassId: '4' })).toBeUndefined();
    expect(danger).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(3000);
    expect(await paypal.classPayment({ bookClassId: '5' })).toBeUndefined();
    expect(danger).toHaveBeenCalledWith(expect.stringContaining('still being confirmed'));
    expect(await finish(first)).toEqual({ ...ended('success'), type: 'class' });
    expect(sent.filter((code) => code === 'setup_order')).toHaveLength(1);
  });
});
