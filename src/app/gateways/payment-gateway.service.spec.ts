/*
 * Tests when a client has to add a payment method, and how the service asks for one. The first
 * suite is a table for `isNoClientCard`. The second runs the real service with a stubbed toast and
 * modal, and answers its requests with the current `payload`. A test sets `payload`, starts a
 * call, waits with `shown` until the form is open, and then ends it with `close`.
 */
import { TestBed } from '@angular/core/testing';
import { EmptyError, of } from 'rxjs';
import type { ServerRecord } from '@core/data/reply';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import { isNoClientCard } from './client-pay';
import { GatewayRequests } from './gateway-requests';
import { PaymentGatewayService } from './payment-gateway.service';
import { PROVIDER_FORMS } from './provider-forms';

const card = { ccnumber: '4242' };

describe('a client', () => {
  // The same data can give different answers: `cards: [card]` is enough for `stripe` but not for
  // `gocardless`, while `stripe_and_gocardless` accepts either kind. An empty `bank_account_data`
  // object counts as stored, but an empty `cards` list doesn't. An unknown or missing gateway
  // gives false, so the client isn't asked.
  it.each<[gateway: string | undefined, data: ServerRecord, isAsked: boolean]>([
    ['stripe', {}, true],
    ['stripe', { cards: [], card_data: card }, true],
    ['stripe', { cards: [card] }, false],
    ['gocardless', { cards: [card] }, true],
    ['gocardless', { bank_account_data: {} }, false],
    ['stripe_and_gocardless', { cards: [] }, true],
    ['stripe_and_gocardless', { cards: [card] }, false],
    ['stripe_and_gocardless', { bank_account_data: {} }, false],
    ['ezidebit', { clientpay_data: { credit_card: card } }, true],
    ['ezidebit', { direct_debit: {} }, false],
    ['debitsuccess', { clientpay_data: null, credit_card: card }, true],
    ['debitsuccess', { clientpay_data: { direct_debit: {} } }, false],
    ['debitsuccess', { clientpay_data: {}, card_data: card }, false],
    ['paysmart', {}, true],
    ['paysmart', { bank_account_data: {} }, false],
    ['another', {}, false],
    [undefined, {}, false],
  ])('of %s with %j still has to add a payment method: %s', (gateway_name, data, isAsked) =>
    expect(isNoClientCard({ gateway_name, ...data })).toBe(isAsked),
  );
});

describe('PaymentGatewayService', () => {
  const toast = { danger: vi.fn(), info: vi.fn() };
  let close: (result?: string) => void;
  // The modal stays open until the test calls `close`, which belongs to the latest modal opened.
  const modal = { openModal: vi.fn(() => new Promise((resolve) => (close = resolve))) };
  let gateway: PaymentGatewayService;
  let payload: ServerRecord;

  // On a busy machine, loading the form can take too long for a test.
  beforeAll(async () => void (await PROVIDER_FORMS.stripe.load()));
  beforeEach(() => {
    // This clears the recorded calls but keeps the implementation of `openModal`.
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        { provide: ToastService, useValue: toast },
        { provide: ModalService, useValue: modal },
      ],
    });
    TestBed.inject(StateService).globalState.user.set(new UserModel({ id: '7', first: 'Ann', last: 'Lee' }));
    gateway = TestBed.inject(PaymentGatewayService);
    // The request's code is both the message and the key of the payload: code `a` gives `{
    // message: 'a', result: { a: payload } }`. `payload` is read at each request, so a test can
    // replace it between calls.
    const reply = (code: string) => of({ message: code, result: { [code]: payload } });
    // These are separate instances, so each needs its own spies.
    for (const service of [gateway, TestBed.inject(GatewayRequests)]) {
      vi.spyOn(service, 'hapiGet').mockImplementation(reply);
      vi.spyOn(service, 'hapiSet').mockImplementation(reply);
    }
    payload = { paymethod_data: { gateway_name: 'stripe', stripe_publishable_key: 'pk', cards: [] } };
  });

  // The form is loaded on demand, so the modal opens some time after the call. This expects
  // exactly one opening, so a test that opens a second form must clear the mock first.
  const shown = () => vi.waitFor(() => expect(modal.openModal).toHaveBeenCalledOnce());

  it('returns the result of a form only to the caller that opened it', async () => {
    const first = gateway.openClientPay();
    // The first call is still running, so the guard turns this one away with undefined.
    const second = gateway.openClientPay();
    await shown();
    expect(modal.openModal).toHaveBeenCalledWith(expect.anything(), { clientId: '7', publicKey: 'pk' });
    close('stored');
    expect([await first, await second]).toEqual(['stored', undefined]);

    modal.openModal.mockClear();
    const cancelled = gateway.openClientPay();
    await shown();
    close();
    expect(await cancelled).toBeUndefined();
  });

  it('tells the caller that the form has bought the item', async () => {
    const result = gateway.openClientPay({ id: '5', name: 'Gold' });
    await shown();
    close('purchased');
    expect(await result).toBe('purchased');
  });

  it('opens no form if a method is stored, or if one can only be added in the store', async () => {
    // Keep the Stripe record, so that the store-only case below differs from it just by the flag.
    const { paymethod_data } = payload;
    payload = { clientpay_data: card };
    expect(await gateway.openClientPay({ id: '5', name: 'Gold' }, true)).toBe('stored');
    payload = {
      paymethod_data: { ...(paymethod_data as object), is_disabled_debitsuccess_gateway_for_non_store: 1 },
    };
    expect(await gateway.openClientPay()).toBeUndefined();
    // A stored method is found before the store-only check, so this case shows no message.
    payload = { paymethod_data: { gateway_name: 'paysmart', bank_account_data: card } };
    expect(await gateway.openClientPay()).toBe('stored');
    payload = { paymethod_data: { gateway_name: 'paysmart' } };
    expect(await gateway.openClientPay()).toBeUndefined();
    const storeOnly = 'You can enter payment details only for purchases in online store';
    // One message is for the flagged Stripe record and one for Paysmart without a method. Both
    // calls had no item to buy.
    expect(toast.danger.mock.calls).toEqual([[storeOnly], [storeOnly]]);
    expect(modal.openModal).not.toHaveBeenCalled();
  });

  it('sends a contract only if there is one and the business confirms', async () => {
    const client = { id: '9', first: 'Ann', last: 'Lee', email: 'ann@example.com' };
    const sent = vi.mocked(TestBed.inject(GatewayRequests).hapiSet);
    payload = [] as unknown as ServerRecord;
    await gateway.openDebitContract(client);
    expect(modal.openModal).not.toHaveBeenCalled();

    payload = { 0: { id: '3' }, success: { id: '4' } };
    // Don't await this: the stubbed modal never closes here, because the test doesn't call
    // `close`.
    void gateway.openDebitContract(client);
    await shown();
    expect(sent).not.toHaveBeenCalled();
    // Take `send` from the modal's inputs, to confirm as the form would.
    const [[, { send }]] = modal.openModal.mock.calls as unknown as [
      [unknown, { send: () => Promise<unknown> }],
    ];
    await send();
    expect(sent).toHaveBeenCalledExactlyOnceWith('email_contract', { client_id: '9' });
    expect(toast.info).toHaveBeenCalledExactlyOnceWith('Email has been sent');
  });

  it('opens no form if the client has left the page', async () => {
    const page = location.pathname;
    const result = gateway.openClientPay();
    // The request has started by now, so its reply arrives on another page. The call then rejects
    // instead of resolving to undefined, so code after it doesn't run.
    history.replaceState(null, '', '/elsewhere');
    await expect(result).rejects.toThrow(EmptyError);
    // The address is shared with other tests.
    history.replaceState(null, '', page);
    expect(modal.openModal).not.toHaveBeenCalled();
  });

  it('opens no form if the service returns an error', async () => {
    payload = { error: 'Closed' };
    await expect(gateway.openClientPay()).rejects.toThrow('Closed');
    expect(modal.openModal).not.toHaveBeenCalled();
  });
});
