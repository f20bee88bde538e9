/*
 * Tests how BaseDataService sends requests, caches lists and reacts to refusals, lost connections
 * and ended sessions. Angular's testing backend holds a request until the test answers it, so a
 * test decides when a reply arrives and what happens before. Toasts and navigation are mocks,
 * while storage and global state are the real services. A read through getStorageData checks the
 * cache first, so the test has to wait for its request; hapiGet, hapiSet and hapiDelete send on
 * subscribing and can be answered at once.
 */
import {
  HttpTestingController,
  type TestRequest,
  provideHttpClientTesting,
} from '@angular/common/http/testing';
import { Injectable } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AppConstants } from '@core/constants/app.constants';
import { ToastService } from '@core/feedback/toast.service';
import { setClock } from '@core/records/clock';
import { KeyValueStore } from '@core/session/key-value-store';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { BaseDataService } from './base-data.service';
import { outcome } from './outcome';
import type { Reply } from './reply';

@Injectable({ providedIn: 'root' })
class Data extends BaseDataService {}

const CODE = 'clients';
const PERIOD = AppConstants.TIME_REFRESH_15MINS;
const list = (rows: unknown) => ({ message: CODE, result: { [CODE]: rows } });
/**
 * Gives work that nobody awaits 20 ms to finish, so that the checks afterwards would notice an
 * unwanted write or navigation.
 */
const turn = () => new Promise((resolve) => setTimeout(resolve, 20));

describe('BaseDataService', () => {
  const toast = { danger: vi.fn(), info: vi.fn() };
  const nav = { navigateRoot: vi.fn(() => Promise.resolve(true)) };
  let data: Data;
  let http: HttpTestingController;
  let storage: StorageService;

  beforeEach(async () => {
    localStorage.clear();
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        provideHttpClientTesting(),
        { provide: ToastService, useValue: toast },
        { provide: NavController, useValue: nav },
      ],
    });
    // Awaited before the service is created, so that it can't find a list cached by an earlier
    // test.
    await TestBed.inject(KeyValueStore).clear();
    data = TestBed.inject(Data);
    http = TestBed.inject(HttpTestingController);
    storage = TestBed.inject(StorageService);
    storage.setToken('12345678901234567890');
  });

  // The cache test moves the clock forward, which must not reach the tests after it.
  afterEach(() => setClock());

  /** Waits for the requests, which are only sent after the cache was checked. */
  const sent = (count = 1): Promise<TestRequest[]> => {
    // match() takes the requests it returns off the backend's list, so the finds of earlier polls
    // are collected here. With a count of 2, a first find makes the length 1 and polling goes on;
    // the second makes it 2 and returns both. After 5 seconds the wait fails.
    const found: TestRequest[] = [];
    return vi.waitUntil(() => found.push(...http.match(() => true)) >= count && found, 5000);
  };

  // Also proves that a request was sent: if the cache answers, sent() times out. The rows can't be
  // awaited before the flush, because they wait for that reply.
  async function load(body: object): Promise<unknown> {
    const rows = data.getStorageData(CODE, PERIOD);
    const [request] = await sent();
    request.flush(body);
    return rows;
  }

  it.each<[what: string, ask: (from: Data) => { subscribe(): unknown }, isRead: boolean]>([
    ['read', (from) => from.hapiGet('a'), true],
    ['read through a code that only accepts writes', (from) => from.hapiSet('a', { action: 'get' }), true],
    ['write', (from) => from.hapiSet('a', { action: 'add' }), false],
  ])('notes a refused %s, so that permissions or lists are reloaded', (_, ask, isRead) => {
    // Both times start at 0, so the one above 0 afterwards shows how the refusal was classed, and
    // the other must not have moved.
    const { latestRefusedReadTime, latestChangeTime } = TestBed.inject(StateService).globalState;
    latestRefusedReadTime.set(0);
    latestChangeTime.set(0);
    ask(data).subscribe();
    http.expectOne(() => true).flush({ message: 'a', error: 'You are not allowed to do this.', result: {} });
    expect([latestRefusedReadTime() > 0, latestChangeTime() > 0]).toEqual([isRead, !isRead]);
  });

  it('sends all three kinds of request as JSON text with a form header', () => {
    const bodyOf = (stream: { subscribe(): unknown }) => {
      stream.subscribe();
      const { request } = http.expectOne(() => true);
      expect(request.headers.get('Content-Type')).toBe('application/x-www-form-urlencoded');
      return [new URL(request.url).pathname, request.body];
    };
    const token = '"token":"12345678901234567890"';
    expect(bodyOf(data.hapiGet('a', { page: 1 }))).toEqual(['/hapi/data/get/a/', `{"page":1,${token}}`]);
    // The record goes under the code 'a'. The extra values contain an 'a' as well, but its 2 must
    // not replace the record, so just b is added.
    expect(bodyOf(data.hapiSet('a', { id: '1' }, { a: 2, b: 3 }))).toEqual([
      '/hapi/data/set/a/',
      `{${token},"a":{"id":"1"},"b":3}`,
    ]);
    expect(bodyOf(data.hapiDelete('a', '7'))).toEqual(['/hapi/data/delete/a/', `{${token},"delete_id":"7"}`]);
  });

  it.each([
    ['7', true],
    ['8', false],
  ])('treats a record as deleted only if that very record is gone: %s', (gone, isDone) => {
    const next = vi.fn();
    data.hapiDelete('a', 7).subscribe(next);
    // The reply carries an error in both cases. With '7' the deletion still counts as done,
    // although the id was given as the number 7; '8' is another record.
    const refusal = { message: 'a', error: 'Gone', result: { a: { gone, error: 'Gone' } } };
    http.expectOne(() => true).flush(refusal);
    expect(outcome(next.mock.lastCall?.[0] as Reply).done).toBe(isDone);
  });

  it('uses the cache, even an empty list, until it is old or marked stale', async () => {
    expect(await load(list([]))).toEqual([]);
    expect(await data.getStorageData(CODE, PERIOD)).toEqual([]);
    http.expectNone(() => true);

    await data.refreshStorageTime(CODE);
    expect(await load(list([1]))).toEqual([1]);
    // One second past the period, so the list is too old without having been marked stale.
    setClock(new Date(Date.now() + PERIOD + 1000));
    expect(await load(list([2]))).toEqual([2]);
    await data.refreshStorageTime(CODE);
    expect(await load({ message: CODE, result: {} })).toEqual([]);
  });

  it('keeps the cached list if a read is refused, and says why', async () => {
    await load(list(['good']));
    await data.refreshStorageTime(CODE);
    expect(await load({ message: CODE, error: 'No', result: {} })).toEqual(['good']);
    expect(toast.danger).toHaveBeenCalledExactlyOnceWith('No');
    // The stored copy is checked as well, since the returned rows alone don't show whether the
    // refusal was written over it.
    expect(await storage.get(CODE)).toEqual(['good']);
  });

  it("doesn't cache a response that is older than the latest change", async () => {
    const old = data.getStorageData(CODE, PERIOD);
    const [request] = await sent();
    // The list changes while the request is under way, so the reply may predate the change. The
    // caller still gets ['old'], but the next load has to send a request again.
    await data.refreshStorageTime(CODE);
    request.flush(list(['old']));
    expect(await old).toEqual(['old']);
    await turn();
    expect(await load(list(['new']))).toEqual(['new']);
  });

  it('drops responses that arrive after another user has signed in', async () => {
    const rows = data.getStorageData(CODE, PERIOD).then(
      () => 'arrived',
      () => 'dropped',
    );
    const failed = vi.fn();
    data.hapiGet('other').subscribe({ next: failed, error: failed });
    // hapiGet sends at once and the list only after its cache check, so the call made second comes
    // first in the array.
    const [second, first] = await sent(2);
    // From here on both replies belong to the previous session. Even the 401 must neither show a
    // toast nor remove the new token.
    storage.setToken('next');
    first.flush(list(['private']));
    second.flush('', { status: 401, statusText: 'x' });
    expect(await rows).toBe('dropped');
    expect(await storage.get(CODE)).toBeNull();
    expect(failed).not.toHaveBeenCalled();
    expect(toast.danger).not.toHaveBeenCalled();
    expect(storage.getToken()).toBe('next');
  });

  it('ends the session once, however many requests report it', async () => {
    const caller = { next: vi.fn(), error: vi.fn() };
    for (const code of ['a', 'b', 'c']) data.hapiGet(code).subscribe(caller);
    const [first, second, third] = http.match(() => true);
    // The error code counts as a string and as a number. This reply has a result and is passed on;
    // the next one has none and reaches the caller as {}.
    first.flush({ error: 'x', error_code: '403', result: { a: 1 } });
    expect(caller.next).toHaveBeenCalledWith(expect.objectContaining({ error_code: '403' }));
    second.flush({ error: 'x', error_code: 403 });
    expect(caller.next).toHaveBeenLastCalledWith({});
    third.flush('', { status: 401, statusText: 'x' });
    await turn();
    expect(toast.danger).toHaveBeenCalledOnce();
    expect(nav.navigateRoot).toHaveBeenCalledOnce();
    expect(storage.getToken()).toBeNull();
  });

  it('reports a connection error, and keeps the loaders of other requests', () => {
    const { globalState } = TestBed.inject(StateService);
    const ends = [globalState.begin('form'), globalState.begin(), globalState.begin()];
    const error = vi.fn();
    data.hapiGet('a').subscribe({ error });
    http.expectOne(() => true).error(new ProgressEvent('error'));
    expect(error).toHaveBeenCalledOnce();
    expect(toast.danger).toHaveBeenCalledOnce();
    expect([globalState.isLoading(), globalState.isLoadingScreen()]).toEqual([true, true]);
    // Ends one of the two unnamed loaders, then the one named 'form'. The remaining unnamed loader
    // keeps isLoadingScreen true, while isLoading turns false.
    ends.pop()?.();
    ends[0]();
    expect([globalState.isLoading(), globalState.isLoadingScreen()]).toEqual([false, true]);

    data.hapiGet('a').subscribe({ error });
    // An empty body is handled like a lost connection: the error callback runs and another toast
    // appears.
    http.expectOne(() => true).flush(null);
    expect(error).toHaveBeenCalledTimes(2);
    expect(toast.danger).toHaveBeenCalledTimes(2);
  });
});
