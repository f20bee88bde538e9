/*
 * Runs ClientService with real storage and state, a mocked HTTP backend, and spies for toasts,
 * navigation and alerts. Before each test the stores are emptied and filled with three clients
 * stamped with the current time, so a read needs no request unless a test forces a reload. Tests
 * that depend on the user's role or gateway sign a user in first. Where a request is expected, the
 * call is started without awaiting it, the request is caught and answered, and only then is the
 * call awaited.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { clientsState } from '@core/people/client-list.state';
import { now } from '@core/records/clock';
import { KeyValueStore } from '@core/session/key-value-store';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import { ClientModel } from './client.model';
import { ClientService } from './client.service';

const OWN = '5';
/**
 * One client belongs to trainer 5, one to another trainer and one to nobody. Client 13 is stored
 * with disabled set, yet the owner is expected to see a plain "13", so a stored flag must not
 * survive reading.
 */
const STORED = [
  { id: '11', first: 'Ann', trainer_id: OWN, status: 'active' },
  { id: '12', first: 'Bob', trainer_id: '6', status: 'active' },
  { id: '13', first: 'Cid', trainer_id: null, status: 'lead', disabled: true },
];
const LIMITED = {
  trainer_id: OWN,
  trainer_permissions: { [TrainerConstants.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION]: 1 },
};

describe('ClientService', () => {
  const toast = { danger: vi.fn(), info: vi.fn() };
  const nav = {
    navigateRoot: vi.fn(() => Promise.resolve(true)),
    navigateBack: vi.fn(() => Promise.resolve(true)),
  };
  // Every question is answered with "yes", so a deletion passes both the first confirmation and
  // the one about money owed.
  const alert = { ask: vi.fn(() => Promise.resolve('yes')) };
  let clients: ClientService;
  let http: HttpTestingController;
  let storage: StorageService;
  let state: StateService;

  beforeEach(async () => {
    localStorage.clear();
    // This forgets the recorded calls but keeps the implementations, so ask still answers "yes"
    // and a check for no navigation can't see calls from an earlier test.
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClientTesting(),
        { provide: ToastService, useValue: toast },
        { provide: NavController, useValue: nav },
        { provide: AlertService, useValue: alert },
      ],
    });
    await TestBed.inject(KeyValueStore).clear();
    clients = TestBed.inject(ClientService);
    http = TestBed.inject(HttpTestingController);
    storage = TestBed.inject(StorageService);
    state = TestBed.inject(StateService);
    storage.setToken('t');
    await storage.set(ClientModel.CODE, STORED);
    await storage.setLatestUpdateTime(ClientModel.CODE, now());
  });

  // ClientService takes the user from the global state, so storing the user is not enough and the
  // state is set up afterwards.
  function signIn(user: object): void {
    storage.setUser(new UserModel(user));
    state.setStartUpDataGlobal();
  }

  /** Waits for the next request. */
  const request = () => vi.waitFor(() => http.expectOne(() => true));
  const storedIds = async () => (await storage.get<ClientModel[]>(ClientModel.CODE))?.map(({ id }) => id);

  describe('list', () => {
    // Each row gives the user, the arguments for getAll and the expected ids, where "off" marks a
    // disabled client. With trainer 5 given, 12 and 13 are not their own and become disabled; with
    // only 12 booked, 13 drops out.
    it.each<[string, object, Parameters<ClientService['getAll']>, string[]]>([
      ['the owner sees all clients', {}, [], ['11', '12', '13']],
      ['staff see all clients', { trainer_id: OWN }, [], ['11', '12', '13']],
      ['limited staff see their own clients', LIMITED, [], ['11']],
      [
        'limited staff see other clients, disabled, in an event',
        LIMITED,
        [true, OWN],
        ['11', '12 off', '13 off'],
      ],
      [
        'limited staff see only the other clients who are booked',
        LIMITED,
        [true, OWN, ['12']],
        ['11', '12 off'],
      ],
      ['no clients are disabled without a trainer', LIMITED, [true], ['11', '12', '13']],
    ])('%s', async (_, user, options, expected) => {
      signIn(user);
      const seen = await clients.getAll(...options);
      expect(seen.map(({ id, disabled }) => (disabled ? `${id} off` : id))).toEqual(expected);
    });

    // For the owner, 21 stands in for its members 22 and 23 although it is inactive, and the lead
    // 13 is left out. Limited staff can't see 21, which belongs to trainer 6, so their own client
    // 22 is listed instead.
    it('lists the master account of a family as payer if the user can see it', async () => {
      const family = [
        { id: '21', first: 'Ida', status: 'inactive', trainer_id: '6' },
        { id: '22', first: 'Tom', status: 'active', trainer_id: OWN, parent_family_account_id: '21' },
        { id: '23', first: 'Una', status: 'active', trainer_id: '6', parent_family_account_id: '21' },
      ];
      await storage.set(ClientModel.CODE, [...STORED, ...family]);
      const payers = async () => (await clients.getActiveMasterClients()).map(({ id }) => id);
      signIn({});
      expect(await payers()).toEqual(['11', '12', '21']);
      expect(await clients.getFamilies()).toEqual(new Map([['21', 'Tom, Una']]));
      signIn(LIMITED);
      expect(await payers()).toEqual(['11', '22']);
    });

    it('keeps all clients in the cache when limited staff change it', async () => {
      signIn(LIMITED);
      // The four changes overlap on purpose, and none may overwrite another. The new client 14
      // goes first, the unknown id 99 changes nothing, and 13 must stay although this user can't
      // see it.
      await Promise.all([
        clients.updateInStorage(new ClientModel({ ...STORED[0], first: 'Anna' })),
        clients.updateInStorage(new ClientModel({ id: '14', trainer_id: OWN })),
        clients.deleteInStorage('12'),
        clients.deleteInStorage('99'),
      ]);
      expect(await storedIds()).toEqual(['14', '11', '13']);
      expect((await clients.getByIdAsync('11'))?.first).toBe('Anna');
    });

    it('includes a change in the next read, and reloads the client list page', async () => {
      const shown = state.of(clientsState);
      shown.lastestUpdateTime.set(now());
      // The write is not awaited: the page must be stale at once, and the read below must still
      // include the new name.
      void clients.updateInStorage(new ClientModel({ ...STORED[0], first: 'Anna' }));
      expect(state.isStale(shown)).toBe(true);
      expect((await clients.getByIdAsync('11'))?.first).toBe('Anna');
    });

    it('keeps a filtered list filtered when it reloads, and adds new clients', async () => {
      const read = clients.getAllLike(['12'], true);
      // Client 11 was already known but not in the filtered list, so it stays out. Client 14 was
      // not known before, so it counts as new.
      const result = { clients: [...STORED.slice(0, 2), { id: '14' }] };
      (await request()).flush({ message: 'clients', result });
      expect((await read).map(({ id }) => id)).toEqual(['12', '14']);
    });

    it('reuses its records until another window changes them or the session ends', async () => {
      const known = await clients.getAll();
      // This compares identity, not content: the same array has to come back while the cache is
      // unchanged.
      expect(await clients.getAll(true)).toBe(known);

      const stamp = await storage.getLatestUpdateTime(ClientModel.CODE);
      await storage.set(ClientModel.CODE, [{ ...STORED[0], first: 'Anna' }]);
      // Writing to storage directly imitates another window. Adding 1 to the old stamp makes the
      // time differ even if both writes fall in the same millisecond.
      await storage.setLatestUpdateTime(ClientModel.CODE, stamp + 1);
      const changed = await clients.getAll();
      expect(changed.map(({ first }) => first)).toEqual(['Anna']);

      state.initialState();
      // The stored data is the same as before, so only a different object shows that the records
      // were built again.
      expect((await clients.getAll())[0]).not.toBe(changed[0]);
    });

    // The expected values imply a lifetime of 15 minutes that never goes below zero: at 10 minutes
    // 5 are left, and at 20 the result is 0, not -5. Rounding absorbs the milliseconds that pass
    // during the test.
    it('returns how much longer the cache is fresh', async () => {
      const minutes = async (age: number) => {
        await storage.setLatestUpdateTime(ClientModel.CODE, now() - age * 60_000);
        return Math.round((await clients.getFreshTime()) / 60_000);
      };
      expect([await minutes(0), await minutes(10), await minutes(20)]).toEqual([15, 5, 0]);
    });

    it('ignores the result of a load that started before a change', async () => {
      await clients.refreshStorage();
      const read = clients.getAll();
      const sent = await request();
      // The deletion has to happen between the request and its reply. The reply still lists client
      // 12, and storing it would bring the deleted client back.
      await clients.deleteInStorage('12');
      sent.flush({ message: 'clients', result: { clients: STORED } });
      await read;
      expect(await storedIds()).toEqual(['11', '13']);
    });
  });

  describe('payment gateways', () => {
    const BOTH = Gateway.STRIPE_GOCARDLESS;

    // An unknown gateway has no route of its own and falls back to the default one. With both
    // gateways, a Stripe client keeps the combined value, while a GoCardless client gets their
    // own; the route is the shared one in both cases.
    it.each([
      [undefined, undefined, ['Payment Integration', 'payment-integration', undefined]],
      ['unknown', undefined, ['', 'payment-integration', 'unknown']],
      [Gateway.PAYSMART, undefined, ['Paysmart', 'paysmart', Gateway.PAYSMART]],
      [BOTH, null, ['Stripe and GoCardless', 'stripe-gocardless', BOTH]],
      [BOTH, Gateway.STRIPE, ['Stripe', 'stripe-gocardless', BOTH]],
      [BOTH, Gateway.GOCARDLESS, ['GoCardless', 'stripe-gocardless', Gateway.GOCARDLESS]],
    ])('are right for business %j and client %j', (payment_gateway, force_clientpay_type, expected) => {
      signIn({ payment_gateway });
      const client = clients.setClientPaymentInfo(new ClientModel({ force_clientpay_type }));
      expect([client.gatewayName, client.gatewayRoute, client.paymentGateway]).toEqual(expected);
    });

    // The middle array holds the arguments after the client: whether nothing is stored, whether it
    // is a card, and the chosen type. If nothing is stored, the type is null whatever the gateway.
    it.each<[string, [boolean, boolean?, string?], string | null]>([
      [Gateway.EZIDEBIT, [false, true], Gateway.CLIENT_EZIDEBIT_CREDIT_CARD_TYPE],
      [Gateway.DEBITSUCCESS, [false, false], Gateway.CLIENT_DEBITSUCCESS_BANK_ACCOUNT_TYPE],
      [Gateway.STRIPE, [false], Gateway.STRIPE],
      [Gateway.STRIPE, [true], null],
      [BOTH, [false, undefined, Gateway.STRIPE], Gateway.STRIPE],
    ])('for business %s, payment method %j has the type %s', async (payment_gateway, stored, type) => {
      signIn({ payment_gateway });
      // This client's mandate was deleted, but its gateway is still stored.
      const before = new ClientModel({ ...STORED[1], paymentGateway: Gateway.GOCARDLESS });
      const client = clients.refreshClientPay(before, ...stored);
      expect(client.force_clientpay_type).toBe(type);
      expect(client.paymentGateway).toBe(payment_gateway);
      // No client was open, so the given one is treated as the open client and becomes the current
      // item.
      expect(state.of(clientsState).currentItem()).toBe(client);
      // refreshClientPay returns before its write to storage is done, so the stored type has to be
      // polled.
      await vi.waitFor(async () =>
        expect((await clients.getByIdAsync('12'))?.force_clientpay_type).toBe(type),
      );
    });

    it('keep newer changes if a response is late', () => {
      const { currentItem } = state.of(clientsState);
      const [first, other] = STORED.map((client) => new ClientModel(client));
      currentItem.set(new ClientModel({ ...first, phone1: '0400 000 000' }));
      // The argument is the older copy without the phone number. As its id matches the open
      // client, the payment type is applied to the open record and the number survives.
      clients.refreshClientPay(first, true);
      expect(currentItem()?.phone1).toBe('0400 000 000');
      // This client has another id, so the open client must not be replaced.
      clients.refreshClientPay(other, true);
      expect(currentItem()?.id).toBe(first.id);
    });
  });

  it("loads the open client's latest details, unless the user has changed them in the meantime", async () => {
    const { currentItem } = state.of(clientsState);
    const reply = { message: 'client_info', result: { client_info: { id: '11', injuries: 'Knee' } } };
    const refresh = async (change?: () => void) => {
      const refreshed = clients.refreshOpenClient();
      // By now refreshOpenClient has remembered the open record and is waiting for the reply, so
      // the change lands in between.
      change?.();
      (await request()).flush(reply);
      await refreshed;
      return [currentItem()?.injuries, (await storage.get<ClientModel[]>(ClientModel.CODE))?.[0].injuries];
    };
    const ann = new ClientModel({ id: '11', injuries: 'None' });
    clients.refreshCurrentClientManage(ann);
    const change = () => currentItem.set(new ClientModel({ ...ann, injuries: 'Back' }));
    // The change put a new object in currentItem, so the reply is dropped: "Back" stays, and
    // nothing is written to storage.
    expect(await refresh(change)).toEqual(['Back', undefined]);
    expect(await refresh()).toEqual(['Knee', 'Knee']);
  });

  describe('deletion', () => {
    // Deleting takes two requests. The first reply reports money owed, which leads to a second
    // question, and the second request repeats the amounts the user has seen.
    async function remove(reply: object): Promise<void> {
      const done = clients.onDelete('12');
      const owed = { owing: 20, losses: 'Bob will lose $5.00.', errors: '$20.00 is still owed for Bob.' };
      (await request()).flush({ message: 'client', result: { client: owed } });
      const sent = await request();
      expect(JSON.parse(sent.request.body)).toMatchObject({
        delete_id: '12',
        owing_seen: 20,
        losses_seen: owed.losses,
      });
      sent.flush(reply);
      await done;
      expect(alert.ask).toHaveBeenLastCalledWith(expect.objectContaining({ message: owed.errors }));
    }

    it('removes the client from the list, and goes back to it', async () => {
      await remove({ message: 'success', result: { success: true } });
      expect(await storedIds()).toEqual(['11', '13']);
      // The list is marked for reloading even after a successful deletion, because other family
      // members may have changed too.
      expect(await storage.getLatestUpdateTime(ClientModel.CODE)).toBe(0);
      expect(toast.info).toHaveBeenCalledWith('Client has been removed successfully');
      expect(nav.navigateBack).toHaveBeenCalledWith('/clients-list');
    });

    // Neither reply contains owing or losses, so no further question follows. A refusal shows the
    // service's own text, and a reply without a result shows the general one.
    it.each([
      ['a refusal', { message: 'client', result: { client: { error: 'Still active' } } }, 'Still active'],
      ['no result', { message: 'client' }, 'Unable to remove client'],
    ])('keeps the client after %s', async (_, reply, text) => {
      await remove(reply);
      expect(await storedIds()).toEqual(['11', '12', '13']);
      expect(toast.danger).toHaveBeenCalledWith(text);
      expect(nav.navigateBack).not.toHaveBeenCalled();
    });
  });
});
