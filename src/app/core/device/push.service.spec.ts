/*
 * Runs the real push service against a fake plugin, and checks registration and which page a
 * tapped notification leads to. Navigation, dialogs and modals are replaced by mocks, while
 * storage, state and navigation parameters come from the injector, so tests set a token or module
 * there and read the outcome back. Events travel from `report` through the subscribers in
 * `listeners` into the service, which must have run `onInit` to receive them. Opening an event
 * takes several awaits, so tests advance the fake clock before they check.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { Observable, type Subscriber } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { type PushEvent, PushPlugin } from './push-plugin';
import { PushService } from './push.service';

/** A phone that behaves as the test tells it to. */
class TestPlugin {
  readonly listeners = new Set<Subscriber<PushEvent>>();
  readonly isAvailable = vi.fn(() => true);
  readonly askPermission = vi.fn(async () => true);
  readonly register = vi.fn(async (): Promise<void> => undefined);
  readonly subscribe = vi.fn(async () => undefined);

  events(): Observable<PushEvent> {
    // The subscriber is in the set only while subscribed, so after a new set-up `report` no longer
    // reaches the old one.
    return new Observable((events) => {
      this.listeners.add(events);
      return () => this.listeners.delete(events);
    });
  }

  report(event: PushEvent): void {
    // Loops over a copy, so a listener may subscribe or unsubscribe while it handles the event.
    for (const listener of [...this.listeners]) listener.next(event);
  }
}

const REGISTRATION: PushEvent = { kind: 'registration', id: 'id-1' };

describe('PushService', () => {
  const nav = { navigateRoot: vi.fn() };
  const alert = { closeAll: vi.fn(async () => undefined) };
  const modal = { uncoverPage: vi.fn(async () => undefined) };
  let plugin: TestPlugin;
  let push: PushService;
  let log: { mockRestore(): void };

  beforeEach(() => {
    localStorage.clear();
    vi.useFakeTimers();
    // The mock is shared by all tests, and they count its calls.
    nav.navigateRoot.mockClear();
    // Keeps the error that the service logs when registering fails out of the test output.
    log = vi.spyOn(console, 'error').mockReturnValue();
    plugin = new TestPlugin();
    TestBed.configureTestingModule({
      providers: [
        { provide: PushPlugin, useValue: plugin },
        { provide: NavController, useValue: nav },
        { provide: AlertService, useValue: alert },
        { provide: ModalService, useValue: modal },
      ],
    });
    push = TestBed.inject(PushService);
  });

  afterEach(() => {
    log.mockRestore();
    vi.useRealTimers();
  });

  it.each<[string, (phone: TestPlugin) => unknown, string | undefined]>([
    ['registers', () => undefined, 'id-1'],
    ['has no account for notifications', (phone) => phone.isAvailable.mockReturnValue(false), undefined],
    ["can't be set up", (phone) => phone.register.mockRejectedValue(new Error('no service')), undefined],
    ['has no permission', (phone) => phone.askPermission.mockResolvedValue(false), undefined],
  ])('gets the registration id, if any, of a phone that %s', async (_, prepare, id) => {
    // Must come before `prepare`, which may replace it with a rejection. The event arrives during
    // the call, so the id is set once `onInit` resolves.
    plugin.register.mockImplementation(async () => plugin.report(REGISTRATION));
    prepare(plugin);
    await push.onInit();
    expect(push.registrationId).toBe(id);
  });

  it('opens the event of a tapped notification once, even if set up twice', async () => {
    await push.onInit();
    await push.onInit();
    const asked: unknown[] = [];
    TestBed.inject(StateService).triggerState.subscribe((event) => asked.push(event));

    const tap = async (data: object) => {
      plugin.report({ kind: 'notification', data: { ...data } });
      // Advancing by 0 ms still lets pending promises run, which takes the service through its
      // awaits.
      await vi.advanceTimersByTimeAsync(0);
    };
    await tap({ message: 'no event' });
    expect(nav.navigateRoot).not.toHaveBeenCalled();
    // The id is a number here but arrives as the string "41".
    await tap({ event_id: 41 });
    expect(asked).toEqual([{ eventId: '41' }]);
    expect(TestBed.inject(NavParamsService).state).toEqual({ eventId: '41' });

    TestBed.inject(StorageService).setModule(UserModel.CLIENT_MODULE);
    await tap({ event_id: '42' });
    // Holds the calls of both taps: event 41 before the client module was set, event 42 after it.
    expect(nav.navigateRoot.mock.calls).toEqual([
      ['/tabs/dashboard/upcoming'],
      ['/tabs/bookings/my-booking'],
    ]);
  });

  it.each([
    ['opens the latest event after an open form has closed', 'mine', 1, { eventId: '2' }],
    ['opens no event if another user signs in while a form is open', 'theirs', 0, null],
    [
      'keeps the event for the next sign-in if the session ends while a form is open',
      '',
      0,
      { eventId: '2' },
    ],
  ])('%s', async (_, token, opened, handedOver) => {
    const storage = TestBed.inject(StorageService);
    storage.setToken('mine');
    let leaveForm = (): void => undefined;
    // Both events wait for this one promise, which stands for the open form until `leaveForm`
    // resolves it.
    modal.uncoverPage.mockReturnValue(new Promise((done) => (leaveForm = () => done(undefined))));
    await push.onInit();
    // The second event replaces the first as the pending one, so event 1 is dropped when the form
    // closes.
    for (const event_id of ['1', '2']) plugin.report({ kind: 'notification', data: { event_id } });
    await vi.advanceTimersByTimeAsync(1000);
    expect(alert.closeAll).toHaveBeenCalled();
    expect(nav.navigateRoot).not.toHaveBeenCalled();
    // Must change before the form closes, as the service then compares the token with "mine",
    // which it read at the tap.
    storage.setToken(token);
    leaveForm();
    await vi.advanceTimersByTimeAsync(0);
    expect(nav.navigateRoot).toHaveBeenCalledTimes(opened);
    expect(TestBed.inject(NavParamsService).state).toEqual(handedOver);
  });
});
