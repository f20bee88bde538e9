/*
 * Tests the payment modal through its page: the tests click, choose and save as a user would, then
 * check the request, the messages and the locked fields. Clients, categories, types, toasts and
 * the modal itself are mocked, while the form's own logic and its way to the HTTP layer are real.
 * A shared open function renders the modal and returns the helpers for this. Requests wait in the
 * testing backend until a test answers them, which lets the tests control what happens between
 * sending and reply.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { Subject, firstValueFrom } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { setClock } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { PaymentCategoryService } from '../payment-category.service';
import { PaymentModel } from '../payment.model';
import { PaymentTypeModel } from '../payment-type.model';
import { PaymentTypeService } from '../payment-type.service';
import { PaymentModal } from './payment-modal.component';

/**
 * The titles matter as well as the values, as the question about a stored method is built from
 * them: "Credit Card (Stripe)" becomes "card in Stripe".
 */
const TYPES = [
  ['cash', 'Cash'],
  ['stripe', 'Credit Card (Stripe)'],
  ['debitsuccess_direct_debit', 'Direct Debit (Debitsuccess)'],
  ['paysmart_credit_card', 'Credit Card (Paysmart)'],
].map(([value, title]) => new PaymentTypeModel({ value, title }));

describe('PaymentModal', () => {
  const dismiss = vi.fn();
  const danger = vi.fn();
  const openModal = vi.fn();

  beforeEach(() => {
    // Clears results as well as calls, so that the client returned by openModal in one test
    // doesn't reach the next.
    vi.resetAllMocks();
    const mock = (provide: unknown, useValue: object) => ({ provide, useValue });
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        provideHttpClientTesting(),
        mock(IonModalToken, { dismiss }),
        mock(ModalService, { openModal }),
        mock(ToastService, { danger, info: vi.fn() }),
        mock(ClientService, {
          getActiveMasterClients: () => Promise.resolve([]),
          getFamilies: () => Promise.resolve(new Map()),
        }),
        mock(PaymentCategoryService, { getAllWithRemoved: () => Promise.resolve([]) }),
        mock(PaymentTypeService, {
          // The blank type has to come first. The form preselects the entry after it, which makes
          // cash the default in these tests.
          getPaymentTypes: () => Promise.resolve([new PaymentTypeModel(), ...TYPES]),
        }),
      ],
    });
  });

  // A time fixed by one test must not carry over to the next.
  afterEach(() => setClock());

  // Waits until the page is stable, so the types have loaded and one is preselected before a test
  // goes on. Without that, a save could come too early.
  async function open(payment: object, options: { maxAmount?: number } = {}) {
    const fixture = TestBed.createComponent(PaymentModal);
    fixture.componentRef.setInput('_payment', new PaymentModel(payment));
    fixture.componentRef.setInput('options', options);
    await fixture.whenStable();
    const page = fixture.nativeElement as HTMLElement;
    const press = async (selector: string) => {
      // A selector that matches nothing is passed over silently, so a missing button shows up in a
      // later expectation.
      page.querySelector<HTMLElement>(selector)?.click();
      await fixture.whenStable();
    };
    /** The labels of fields that can't be edited. */
    const locked = () =>
      [...page.querySelectorAll('app-field.locked .label')].map(({ textContent }) => textContent.trim());
    const choose = (type: string) => {
      const types = page.querySelector('select') as HTMLSelectElement;
      types.selectedIndex = [...types.options].findIndex(({ text }) => text === type);
      // Setting selectedIndex from code fires no event, so the form would miss the choice without
      // this one.
      types.dispatchEvent(new Event('change'));
    };
    const save = () => press('app-save-footer button');
    // Fails unless exactly one such request is waiting, and takes it off the queue. A second call
    // in the same test therefore finds the next request.
    const sent = () => {
      const request = TestBed.inject(HttpTestingController).expectOne(({ url }) =>
        url.endsWith('/data/set/payment/'),
      );
      return { request, payment: JSON.parse(request.request.body as string).payment };
    };
    return { page, press, locked, choose, save, sent };
  }

  it('saves a payment from the selected client, on the local date and to the cent', async () => {
    const client = new ClientModel({ id: '7', full_name: 'Ada Lovelace' });
    openModal.mockResolvedValue({ client });
    // Half past midnight local time on 11 March, as the month counts from 0. In a time zone ahead
    // of UTC, the ISO string still says 10 March, so cutting off its date part would give the
    // wrong day.
    const date = new Date(2026, 2, 11, 0, 30).toISOString();
    const { page, press, save, sent } = await open({ date, amount: 16.9915, email_receipt: true });

    await save();
    // The client is checked first, and the form stops at the first error, so there is a single
    // message.
    expect(danger).toHaveBeenCalledExactlyOnceWith('Please choose a client!');
    await press('app-client-field button');
    expect(page.textContent).toContain('Ada Lovelace');
    expect(page.textContent).toContain('No email address has been set for this client');

    await save();
    const { request, payment } = sent();
    const day = '2026-03-11 00:00:00';
    // The amount 16.9915 is rounded to 16.99. The receipt was requested, but is sent as false
    // because the client has no email address.
    const content = { date: day, amount: 16.99, type: 'cash', email_receipt: false };
    expect(payment).toMatchObject({ client_id: '7', ...content });
    request.flush({ message: 'payment', result: { payment: { success: '12' } } });
    // The reply is handled asynchronously after the flush, so the expectation is retried until the
    // modal closes with the new id.
    await vi.waitFor(() => expect(dismiss).toHaveBeenCalledWith({ role: 'added', id: '12' }, 'added'));
  });

  it('asks before adding a payment if the client has just paid', async () => {
    // Answering yes makes the form send the payment again instead of showing the refusal as an
    // error.
    const ask = vi.spyOn(TestBed.inject(AlertService), 'ask').mockResolvedValue('yes');
    const client = new ClientModel({ id: '7' });
    const { save, sent } = await open({ client, date: '2026-03-01', amount: 70, payments_seen: ['3'] });
    await save();
    const { request, payment } = sent();
    expect(payment).toMatchObject({ payments_seen: ['3'] });
    const just_paid = 'Ada has just paid $70.00';
    request.flush({ message: 'payment', result: { payment: { just_paid, errors: `${just_paid}.` } } });
    // The helper throws until the second request exists, hence the retries. That request must
    // equal the first apart from is_again, so it carries the same payments_seen too.
    await vi.waitFor(() => expect(sent().payment).toEqual({ ...payment, is_again: 1 }));
    expect(ask).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ message: `${just_paid}. Add another payment?` }),
    );
    expect(danger).not.toHaveBeenCalled();
    // The list of payments reloads.
    expect(TestBed.inject(StateService).globalState.latestRefusalTime()).toBeGreaterThan(0);
  });

  it("finds a client newer than the phone's list, and keeps the payment type chosen", async () => {
    const clients: ClientModel[] = [];
    // Holds the refresh of the client list open until the test emits, which leaves time to choose
    // a type while the client is still unknown.
    const reply = new Subject<void>();
    // These methods must be in place before the modal opens, as the form looks for the client
    // straight away. The first lookup finds nothing and leads to the refresh.
    Object.assign(TestBed.inject(ClientService), {
      getByIdAsync: (id: string) => Promise.resolve(clients.find((client) => client.id === id)),
      refreshStorage: () => firstValueFrom(reply),
    });
    const { page, choose } = await open({ client_id: '7', amount: 5 });
    choose('Cash');
    // This client's stored method would normally be preselected. Cash must survive, because a type
    // chosen before the client was found takes precedence.
    clients.push(new ClientModel({ id: '7', full_name: 'Ada Lovelace', force_clientpay_type: 'stripe' }));
    // A Subject doesn't replay, so this works because the form is already waiting for the refresh.
    reply.next();
    await vi.waitFor(() => expect(page.textContent).toContain('Ada Lovelace'));
    expect(page.querySelector('select')?.selectedOptions[0]?.text).toBe('Cash');
  });

  // The columns are the client's stored method, its wording in the question, the type expected and
  // the fields locked at first. An undefined wording means that no switch is shown.
  it.each<[string | null, string | undefined, type: string, locked: string[]]>([
    [null, undefined, 'cash', []],
    ['stripe', 'card in Stripe', 'stripe', ['Payment date *', 'Payment type *']],
    [
      'debitsuccess_direct_debit',
      'bank account in Debitsuccess',
      'debitsuccess_direct_debit',
      ['Payment type *'],
    ],
    ['paysmart_credit_card', undefined, 'cash', []],
  ])("offers the client's stored payment method: %s", async (force_clientpay_type, stored, type, fixed) => {
    // Today differs from the entered 1 March, so the date sent reveals which of the two was used.
    setClock('2026-03-10 09:00');
    const client = new ClientModel({ id: '7', first: 'Ada', force_clientpay_type });
    const { page, press, locked, choose, save, sent } = await open({ client, date: '2026-03-01', amount: 5 });
    const question = page.querySelector('app-switch-field [slot=label]')?.textContent;
    // Without a stored method, both sides are undefined: the label isn't found, and the && stops
    // at the missing wording.
    expect(question).toBe(stored && `Make payment using Ada's stored ${stored}?`);
    expect(locked()).toEqual(fixed);
    if (type !== 'stripe') {
      await save();
      // Direct debit is collected today, so 10 March replaces the entered date. Cash keeps 1
      // March.
      const date = stored ? '2026-03-10 00:00:00' : '2026-03-01 00:00:00';
      expect(sent().payment).toMatchObject({ type, date });
    } else {
      // Turning the switch off clears the type, which unlocks the fields and makes the next save
      // fail until a type is chosen.
      await press('app-switch-field input');
      expect(locked()).toEqual([]);
      await save();
      expect(danger).toHaveBeenCalledWith('Please choose payment type!');
      // Other types keep the date entered before.
      choose('Cash');
      await save();
      expect(sent().payment).toMatchObject({ type: 'cash', date: '2026-03-01 00:00:00' });
    }
  });

  // Here the payment already exists, so the type it was paid by decides what is locked. The last
  // column tells whether the Remove button is shown.
  it.each<[string, locked: string[], canRemove: boolean]>([
    ['cash', [], true],
    ['debitsuccess_direct_debit', ['Client *', 'Payment type *'], true],
    ['stripe', ['Client *', 'Payment date *', 'Payment amount *', 'Payment type *'], true],
    ['ezidebit_credit_card', ['Client *', 'Payment date *', 'Payment amount *', 'Payment type *'], false],
  ])(
    'locks the fields that the provider has on record for a payment by %s',
    async (type_id, fixed, canRemove) => {
      const client = new ClientModel({ id: '7' });
      const { page, locked } = await open({ id: '3', client, type_id, date: '2026-03-01', amount: 5 });
      expect(locked()).toEqual(fixed);
      expect(Boolean(page.querySelector('[aria-label=Remove]'))).toBe(canRemove);
    },
  );

  it('rejects an amount above the maximum', async () => {
    // The sign is part of the expected message, where the limit of 643.5 appears as $643.50.
    TestBed.inject(StateService).globalState.currencySign.set('$');
    const client = new ClientModel({ id: '7' });
    const { save } = await open({ client, date: '2026-03-01', amount: 700 }, { maxAmount: 643.5 });
    await save();
    expect(danger).toHaveBeenCalledWith("The payment amount can't be more than $643.50.");
  });
});
