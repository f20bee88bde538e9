/*
 * Runs the real `UserService`, with the services it delegates to, against a fake HTTP backend;
 * navigation, the device and push notifications are replaced by plain objects. Each test starts
 * from empty storage and new service instances, then calls a method, finds the request it sent,
 * answers it by hand, and checks the storage, the shared state and the opened page. Many calls
 * aren't awaited until their request is answered, since their promise depends on that answer.
 * Polling with `vi.waitFor` covers requests and navigations that follow asynchronous work.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { NavController } from '@ionic/angular/nav-controller';
import { UserConstants } from '@core/constants/user.constants';
import type { Reply } from '@core/data/reply';
import { DeviceService } from '@core/device/device.service';
import { PushService } from '@core/device/push.service';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { AuthenticationService } from './authentication.service';
import { BrandLoader } from './brand-loader';
import { BrandModel } from './brand.model';
import type { LoginResult } from './login-result';
import { profileState } from './profile.state';
import { SessionStart } from './session-start';
import { SignInRequests } from './sign-in-requests';
import { StorageService } from './storage.service';
import { UserModel } from './user.model';
import { UserSignInModel } from './user-sign-in.model';
import { UserService } from './user.service';

/**
 * One object serves all tests, so its recorded calls must be cleared before each of them, or
 * `openedPage` would return a page from an earlier test.
 */
const nav = { navigateRoot: vi.fn(), navigateForward: vi.fn(), back: vi.fn() };
/**
 * The spaces matter: the email must be sent trimmed, but the password unchanged. They also make
 * the password a distinctive text to search for in the storage, which a single letter wouldn't be.
 */
const credentials = new UserSignInModel({ email: ' a@b.co ', password: ' p ', rememberme: true });

let users: UserService;
let http: HttpTestingController;
let storage: StorageService;
let state: StateService;
let push: { registrationId?: string };

/** The page that the last navigation opened. */
const openedPage = () =>
  [...nav.navigateRoot.mock.calls, ...nav.navigateForward.mock.calls].at(-1)?.[0] as string;
/**
 * Throws unless exactly one open request matches, which also makes it usable as a condition to
 * poll. A matched request is no longer open, so it can't be found twice: keep the returned object
 * to answer it later.
 */
const expectRequest = (path: string) => http.expectOne((request) => request.url.endsWith(path));
/**
 * Returns the request along with its parsed body, as the request can't be looked up again to
 * answer it.
 */
const bodyOf = (path: string) => {
  const request = expectRequest(path);
  return { request, body: JSON.parse(request.request.body as string) as Record<string, unknown> };
};
/**
 * Builds a reply whose message names the key of its payload, which is how the services find it:
 * `answer('user_logined', {})` gives `{ message: 'user_logined', result: { user_logined: {} } }`.
 */
const answer = (code: string, payload: unknown): Reply => ({ message: code, result: { [code]: payload } });

beforeEach(() => {
  // Unlike the injected services, the browser's storage outlives a test, so a token or brand left
  // there would change the next one.
  localStorage.clear();
  vi.clearAllMocks();
  // Must be assigned before the module is configured, which provides this very object. A test can
  // then add a `registrationId` to it later, and the services see it.
  push = {};
  const device = { getInfo: async () => ({ isIOS: false }), getUniqueID: () => 'K12' };
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: NavController, useValue: nav },
      { provide: DeviceService, useValue: device },
      { provide: PushService, useValue: push },
    ],
  });
  users = TestBed.inject(UserService);
  http = TestBed.inject(HttpTestingController);
  storage = TestBed.inject(StorageService);
  state = TestBed.inject(StateService);
});

describe('after signing in', () => {
  const owner = { token: 't', module: 'business', user: { id: '1' } };
  // The page after signing up differs from the tested landing pages, so a mix-up of the two fields
  // shows as a wrong page.
  const client = (landing: string) => ({
    token: 't',
    module: 'client',
    user: { id: '1', redirect_after_login: landing, redirect_after_signup: 'Bookings' },
  });
  // Holds the keys for several choices at once. The table below removes some of them to show which
  // choice wins: additional trainers come before multiple users, and these before available
  // accounts.
  const lists = {
    additional_trainers: [{ id: '1' }],
    multiple_users: [{ user_id: '1', login_as: 'pt' }],
    family_clients: [],
    available_accounts: [{ account_id: '1' }],
  };

  // The columns are the title, the result of signing in, the typed credentials, whether the user
  // has just signed up, and the expected page. An empty list still counts as a choice, as
  // `family_clients: []` shows. The landing page `constructor` is a name that every plain object
  // inherits, so looking it up carelessly would find a function instead of falling back to the
  // dashboard.
  it.each<[string, LoginResult, typeof credentials | null, boolean, string]>([
    [
      'several businesses',
      { ...owner, ...lists, extra_pts: [] },
      credentials,
      false,
      '/authentication-extra-trainers',
    ],
    ['several employers', lists, credentials, false, '/authentication-\u0008additional-trainers'],
    [
      'several kinds of account',
      { ...lists, additional_trainers: undefined },
      credentials,
      false,
      '/authentication-multi-accounts',
    ],
    ['an empty family', { family_clients: [] }, credentials, false, '/authentication-family-accounts'],
    [
      'several locations',
      { available_accounts: lists.available_accounts },
      credentials,
      false,
      '/authentication-diffirent-accounts',
    ],
    ['a choice without credentials', lists, null, false, '/authentication-login'],
    ['a session despite a choice', { ...owner, ...lists }, null, false, '/tabs/dashboard/upcoming'],
    ['a switch to another business', { ...owner, reload: true }, null, false, '/setting-menu'],
    ['a client who starts in the store', client('Store'), credentials, false, '/tabs/stores'],
    ['a client who starts with documents', client('Shared'), credentials, false, '/shared-documents'],
    ['a client with an unknown first page', client('constructor'), credentials, false, '/tabs/dashboard'],
    ['a new client', client('Store'), credentials, true, '/tabs/bookings'],
    ['no session at all', {}, credentials, false, '/authentication-login'],
  ])('opens the right page for %s', async (_, result, user, isSignUp, expected) => {
    void users.handleAfterLogin(result, user, isSignUp);
    await vi.waitFor(() => expect(openedPage()).toBe(expected));
    // A token may only be stored once a session starts. The first row proves this best: its result
    // contains a token, but the user still has to choose a business, so nothing is stored.
    expect(Boolean(storage.getToken())).toBe(expected.startsWith('/authentication') === false);
  });

  it('deletes the password, and the data of the previous user', async () => {
    storage.setToken('old');
    await storage.set('clients', ['of the other business']);
    state.of(profileState).personal.setting.set({ of: 'somebody' });
    // Pages hand over the typed credentials in this state, so it must be emptied once the session
    // has started.
    TestBed.inject(NavParamsService).state = { user: credentials };
    await users.handleAfterLogin({ ...owner, user: { id: '1', currency_sign: '€' } });
    expect(TestBed.inject(NavParamsService).state).toBeNull();
    expect(JSON.stringify(localStorage)).not.toContain(credentials.password);
    expect(await storage.get('clients')).toBeNull();
    expect(state.of(profileState).personal.setting()).toEqual({});
    expect(state.globalState.currencySign()).toBe('€');
  });

  it('asks a client only once to complete the form', async () => {
    const start = TestBed.inject(SessionStart);
    const open = vi.spyOn(start, 'openClientQuestions').mockResolvedValue();
    start.handleSaveToken('client', new UserModel({ id: '1' }), 't');
    // Not awaited, so that the second call happens while the first request is still unanswered.
    // The second must return without sending anything; otherwise, two requests would match below
    // and the lookup would throw.
    const first = users.onClientForceQuestionsFilling();
    await users.onClientForceQuestionsFilling();
    expectRequest('/client_force_questions_filling/').flush(
      answer('client_force_questions_filling', { success: true }),
    );
    await first;
    expect(open).toHaveBeenCalledTimes(1);
  });
});

describe('signing in', () => {
  // These mocks are shared by the tests of this group, whose call counts rely on the clearing in
  // `beforeEach`.
  const callback = vi.fn();
  const onError = vi.fn();

  it('sends the credentials and the details of the device', async () => {
    // Resolves when the request has been sent, not when it's answered, so the loading state in
    // between can be checked.
    await users.login(callback, credentials, { diff_account_id: '9' }, onError);
    const { request, body } = bodyOf('/login/');
    expect(body).toMatchObject({
      email: 'a@b.co',
      password: ' p ',
      remember_me: 1,
      brand_name: 'korvanta',
      device_token: 'K12',
      os: false,
      diff_account_id: '9',
    });
    expect(state.globalState.isLoadingScreen()).toBe(true);
    // A refusal that arrives as a normal response goes to the callback, which shows its message.
    // Only failed requests, such as the status 500 in the next test, reach `onError`.
    request.flush({ error: true, message: 'Wrong' });
    expect(callback).toHaveBeenCalledExactlyOnceWith({ error: true, message: 'Wrong' });
    expect(state.globalState.isLoadingScreen()).toBe(false);
  });

  it('sends the id for push notifications, and reports errors', async () => {
    push.registrationId = 'phone-1';
    await users.login(callback, credentials, null, onError);
    const { request, body } = bodyOf('/login/');
    expect(body['push_token']).toBe('phone-1');
    request.flush('', { status: 500, statusText: 'Down' });
    expect(onError).toHaveBeenCalledTimes(1);
  });

  it('uses only the latest sign-in', async () => {
    await users.login(callback, credentials, null, onError);
    const late = expectRequest('/login/');
    // Starting another way of signing in cancels the pending request. Its caller is told through
    // `onError`, so the shared callback only runs for the newer one.
    await users.restoreRememberMe('s', callback);
    expect(late.cancelled).toBe(true);
    expect(onError).toHaveBeenCalledTimes(1);
    expectRequest('/rememberme_restore/').flush(answer('rememberme_restore', { token: 'new' }));
    expect(callback).toHaveBeenCalledTimes(1);
  });
});

describe('switching to another account of the same person', () => {
  // Prepares a session with cached data and a brand, then starts the switch without awaiting it,
  // as it can't finish before the caller answers the returned request.
  const onSwitch = async () => {
    storage.setToken('old');
    await storage.set('clients', ['of the old account']);
    state.brand.set(new BrandModel({ id: '5', name: 'gym' }));
    void TestBed.inject(SessionStart).switchAccount({ extra_pt_id: '2' });
    return vi.waitFor(() => bodyOf('/login/'));
  };

  it("uses the old session's token, and ends that session after the response", async () => {
    const { request, body } = await onSwitch();
    expect(body).toMatchObject({ reload: true, extra_pt_id: '2', token: 'old', brand_name: 'korvanta' });
    // The brand's id 5 would be sent in this field by an ordinary sign-in, but a switch must leave
    // it out.
    expect(body).not.toHaveProperty('diff_account_id');
    // The old session has to survive until the response arrives, as the next test relies on it
    // when the request fails.
    expect(storage.getToken()).toBe('old');
    request.flush({ message: 'success', result: { token: 'new', module: 'business', user: { id: '2' } } });
    await vi.waitFor(() => expect(openedPage()).toBe('/setting-menu'));
    expect(storage.getToken()).toBe('new');
    expect(await storage.get('clients')).toBeNull();
  });

  it("keeps the session if the service can't be reached", async () => {
    const { request } = await onSwitch();
    request.error(new ProgressEvent('error'));
    // Nothing was opened, and both the token and the brand are unchanged, so the user can carry on
    // in the old account.
    expect([openedPage(), storage.getToken(), state.brand().id]).toEqual([undefined, 'old', '5']);
    expect(await storage.get('clients')).toEqual(['of the old account']);
    expect(TestBed.inject(AuthenticationService).hasEnded()).toBe(false);
  });
});

describe('signing out', () => {
  // Serves as the path of the request, the key of its payload and the key of the stored list.
  const code = UserConstants.REMEMBER_USERS_REQUEST;

  // The columns are the title, the payload (null for a failed request), the accounts stored
  // before, the expected page, and how many accounts are stored afterwards. A successful response
  // replaces the stored list, even with an empty one, so the account `gone` disappears. After a
  // failure the stored list is kept, and still decides the page.
  it.each<[string, unknown, unknown[], string, number]>([
    ['remembered accounts', { 7: { session_id: 's' } }, [], '/authentication-remembers', 1],
    ['no remembered accounts', {}, [{ session_id: 'gone' }], '/authentication-login', 0],
    ['a failed request', null, [{ session_id: 's' }], '/authentication-remembers', 1],
  ])('ends the session, and opens the right page for %s', async (_, payload, stored, page, count) => {
    storage.setToken('t');
    storage.setNativeStorage(code, stored);
    const end = users.handleAfterLogout();
    const request = expectRequest(`/${code}/`);
    if (payload) request.flush(answer(code, payload));
    else request.flush('', { status: 500, statusText: 'Down' });
    await end;
    expect(openedPage()).toBe(page);
    expect(storage.getToken()).toBeNull();
    expect(storage.getNativeStorage<unknown[]>(code)).toHaveLength(count);
    TestBed.inject(AuthenticationService).finishLogout();
  });

  // The parameter is the status of the logout response itself: a 401 there means the session had
  // already expired, and signing out must go on as usual.
  it.each([200, 401])("doesn't report an expired session (%s)", async (status) => {
    storage.setToken('t');
    const end = TestBed.inject(SignInRequests).signOut();
    // Another request that is refused during the logout must not open a page by itself. The empty
    // error handler is needed because RxJS would otherwise report the error as unhandled.
    users.getUnreadMessage().subscribe({ error: () => undefined });
    expectRequest(`/${UserConstants.GET_UNREAD_MESSAGING_REQUEST}/`).flush('', {
      status: 401,
      statusText: 'x',
    });
    expect(nav.navigateRoot).not.toHaveBeenCalled();
    expectRequest('/logout/').flush(null, { status, statusText: 'x' });
    // The request for remembered accounts is only sent after the logout has been answered, hence
    // the polling.
    await vi.waitFor(() => expectRequest(`/${code}/`).flush(answer(code, {})));
    await end;
    expect(nav.navigateRoot).toHaveBeenCalledOnce();
    TestBed.inject(AuthenticationService).finishLogout();
  });
});

describe('the brand', () => {
  it('is applied, and sent when signing in', async () => {
    await users.getBrandData();
    expect(state.globalState.isShowLoadingCover()).toBe(true);
    expectRequest('/load_branding_data/').flush(
      answer('load_branding_data', { brand_pt_id: '5', main_color: '#118844', signin_logo: '/logo.png' }),
    );
    expect(document.body.style.getPropertyValue('--brand-color')).toBe('#118844');
    expect(document.body.style.getPropertyValue('--brand-ink-dark')).toMatch(/^#/);
    await vi.waitFor(() => expect(state.globalState.isShowLoadingCover()).toBe(false));
    await users.login(vi.fn());
    // Without an explicit account, the id of the loaded brand is sent.
    expect(bodyOf('/login/').body['diff_account_id']).toBe('5');
  });

  it('is applied at the next start, even after signing out', async () => {
    const load = async (branding: object) => {
      await users.getBrandData();
      expectRequest('/load_branding_data/').flush(answer('load_branding_data', branding));
    };
    // Imitates a restart by removing the applied styles and the brand in the state, so any colour
    // that returns must come from what was stored on the device.
    const colorAtStart = () => {
      document.body.removeAttribute('style');
      state.brand.set(new BrandModel());
      TestBed.inject(BrandLoader).applyKnownBrand();
      return document.body.style.getPropertyValue('--brand-color');
    };
    expect(colorAtStart()).toBe('');
    await load({ brand_pt_id: '5', main_color: '#118844' });
    await TestBed.inject(AuthenticationService).handleLogout();
    expect(colorAtStart()).toBe('#118844');
    await users.getBrandData();
    // An unreachable service leaves the known brand in place, whereas the empty payload below
    // means that there is no brand any more, and also removes the stored one.
    expectRequest('/load_branding_data/').error(new ProgressEvent('error'));
    expect(state.brand().id).toBe('5');
    await load({});
    expect(state.brand().id).toBeUndefined();
    expect(colorAtStart()).toBe('');
  });

  it('removes its cover, but not the loader of other work', async () => {
    // Stands for other work that is still running; loading the brand must only end its own part of
    // the loading state.
    state.globalState.begin();
    await users.getBrandData();
    expectRequest('/load_branding_data/').flush(answer('load_branding_data', {}));
    expect(state.globalState.isShowLoadingCover()).toBe(false);
    expect(state.globalState.isLoadingScreen()).toBe(true);
  });

  it("is the build's own if the app's id can't be read", async () => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    // Makes the app believe that it runs on a phone, where it asks for its own id. That fails
    // here, so the error is logged and the request still goes out with the default name.
    const native = vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
    await users.getBrandData();
    // Clearing mocks doesn't undo a spy, so it's restored here to keep later tests on the real
    // platform.
    native.mockRestore();
    expect(log).toHaveBeenCalledOnce();
    log.mockRestore();
    expect(bodyOf('/load_branding_data/').body['brand_name']).toBe('korvanta');
  });

  it("removes the cover if it can't be loaded", async () => {
    await users.getBrandData();
    expectRequest('/load_branding_data/').error(new ProgressEvent('error'));
    expect(state.globalState.isShowLoadingCover()).toBe(false);
    expect(state.brand().id).toBeUndefined();
  });
});

it('lists currencies by name', async () => {
  const loaded = users.getSignUpCurrencyData();
  await vi.waitFor(() =>
    expectRequest('/signup_currencies/').flush(answer('signup_currencies', { AUD: '$', QQQ: '¤' })),
  );
  // `QQQ` has the form of a currency code but no English name, so the lookup returns undefined and
  // the symbol is shown instead.
  expect((await loaded).map(({ name }) => name)).toEqual(['AUD - Australian Dollar', 'QQQ - ¤']);
});

it('keeps the stored user if the service returns none', async () => {
  storage.setToken('t');
  storage.setUser(new UserModel({ id: '1', first: 'Ada' }));
  const loaded = users.getUserLogined();
  // The payload has no user id, so `getUserLogined` returns early, before it would overwrite the
  // stored user.
  await vi.waitFor(() => expectRequest('/user_logined/').flush(answer('user_logined', {})));
  await loaded;
  expect(storage.getUser().first).toBe('Ada');
});

it("doesn't store the user again after the session has ended", async () => {
  storage.setToken('t');
  // A current time mark makes the cached copy count as fresh, so the user is read from storage
  // without a request.
  vi.spyOn(storage, 'getMark').mockResolvedValue(Date.now());
  // Ends the session in the middle of the read, then returns a complete user. As the id is
  // present, only the comparison of the token before and after the read can keep this user from
  // being stored again.
  vi.spyOn(storage, 'get').mockImplementation(async () => {
    storage.clearNativeStorage();
    return { id: '1', first: 'Ada' } as never;
  });
  await users.getUserLogined();
  expect(storage.getUser().id).toBeUndefined();
});
