/*
 * Drives a `PagedList` through visits, scrolling, searches and failures, with a service that the
 * tests answer by hand. `open` builds the list on a slice and records its requests; a test then
 * triggers a load, inspects the request, and lets `answer` deliver rows, a refusal or an HTTP
 * error. Where age matters, `setClock` fixes the time, because the list compares it with the time
 * of its last load. The assertions mostly concern which page and offset are asked for, which rows
 * remain, and whether the list scrolls to the top.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { ErrorHandler, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { Subject } from 'rxjs';
import { AppErrorHandler } from '@core/feedback/error-handler';
import { ToastService } from '@core/feedback/toast.service';
import { now, setClock } from '@core/records/clock';
import { ListState } from '@core/state/slice';
import { StateService } from '@core/state/state.service';
import { type ListOptions, type ListRequest, PagedList } from './paged-list';
import type { Reply } from './reply';

class Row {
  readonly id: number;
  constructor(data: object) {
    this.id = (data as Row).id;
  }
}

const replyOf = (...ids: number[]): Reply => ({
  message: 'rows',
  result: { rows: ids.map((id) => ({ id })) },
});
/**
 * The same reason is given in the reply and in its payload. It has to surface either in the list
 * itself or as a toast, depending on whether rows had loaded before.
 */
const refusal: Reply = {
  message: 'rows',
  error: 'Not for you',
  result: { rows: { error: 'Not for you' } },
};

describe('PagedList', () => {
  const danger = vi.fn();

  // Without `pageSize`, as in `open({})`, the list takes one reply as all its rows. Passing any
  // options replaces the default, so paged tests have to repeat `pageSize`.
  function open(options: Partial<ListOptions<Row>> = { pageSize: 2 }) {
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        { provide: ErrorHandler, useClass: AppErrorHandler },
        { provide: ToastService, useValue: { danger } },
      ],
    });
    // The mock is shared by all tests here, so calls from an earlier one would spoil
    // `not.toHaveBeenCalled()`.
    danger.mockClear();
    // The slice sits in a signal so that a test can swap in another `ListState`, as happens when
    // the user changes tabs.
    const slice = signal(new ListState<Row>());
    const requests: (ListRequest<Row> & { reply: Subject<Reply> })[] = [];
    const load = (request: ListRequest<Row>) => {
      const reply = new Subject<Reply>();
      requests.push({ ...request, reply });
      return reply;
    };
    const list = TestBed.runInInjectionContext(
      () => new PagedList<Row>({ ...options, slice, load, record: Row } as ListOptions<Row>),
    );
    // The timeout lets pending promise callbacks finish first; the tick then runs the effects that
    // react to what they stored, such as a reload of a stale list.
    const settle = async () => {
      await new Promise((resolve) => setTimeout(resolve));
      TestBed.tick();
    };
    // Answers the newest request unless `at` names another, which is how late replies are
    // simulated. The reply must complete, because the list waits for the last value of the stream.
    const answer = async (reply: Reply | HttpErrorResponse, at = requests.length - 1) => {
      if (reply instanceof HttpErrorResponse) requests[at].reply.error(reply);
      else requests[at].reply.next(reply);
      requests[at].reply.complete();
      await settle();
    };
    const ids = () => list.rows().map(({ id }) => id);
    const state = TestBed.inject(StateService);
    const isUnderLoader = () => state.globalState.isLoadingScreen();
    return { slice, list, requests, answer, settle, ids, state, isUnderLoader };
  }

  it("loads the next page only after a response, until a page isn't full", async () => {
    const { list, requests, answer, ids } = open();
    void list.enter();
    // A load is running, so this call just waits for it instead of asking for page 2 with no rows
    // to continue from.
    void list.more();
    expect(requests).toHaveLength(1);
    await answer(replyOf(1, 2));
    expect([ids(), list.hasMore()]).toEqual([[1, 2], true]);

    void list.more();
    await answer(refusal);
    expect([list.hasFailed(), list.hasMore(), ids()]).toEqual([true, true, [1, 2]]);
    expect(danger).toHaveBeenCalledWith('Not for you');

    void list.more();
    // The refused page wasn't stored, so page 2 is asked for again.
    expect(requests[2]).toMatchObject({ page: 2, offset: 2, before: [{ id: 1 }, { id: 2 }] });
    await answer(replyOf(2, 3));
    void list.more();
    // The offset counts distinct rows: row 2 came twice, so two pages of two rows give 3, not 4.
    expect(requests[3]).toMatchObject({ page: 3, offset: 3 });
    await answer(replyOf(4));
    expect([ids(), list.hasMore(), list.hasFailed()]).toEqual([[1, 2, 3, 4], false, false]);

    void list.refresh();
    expect([requests[4].isRefresh, list.scrollToTopCount()]).toEqual([true, 0]);
    await answer(replyOf(0, 1));
    expect([ids(), list.scrollToTopCount()]).toEqual([[0, 1], 1]);
  });

  it('keeps the scroll position after a refresh, unless later pages are gone', async () => {
    const { list, answer } = open({ pageSize: 1 });
    const begun: number[] = [];
    // The list scrolls up only if more than one row is lost. From four rows to three it stays, as
    // 4 is not above 3 + 1; from three to one it moves, as 3 is above 1 + 1.
    for (const rows of [[1, 2, 3, 4], [5, 1, 2, 3], [5, 1, 3], [6]]) {
      void list.refresh();
      await answer(replyOf(...rows));
      begun.push(list.scrollToTopCount());
    }
    expect(begun).toEqual([0, 0, 0, 1]);
  });

  it('skips no row after some were removed, with page numbers or offsets', async () => {
    for (const counts of ['page', 'offset'] as const) {
      TestBed.resetTestingModule();
      const { list, requests, answer, ids } = open();
      let stored = [1, 2, 3, 4, 5, 6, 7];
      const next = async (load: Promise<void>) => {
        const { page, offset } = requests[requests.length - 1];
        // The simulated service uses either the page number or the offset, and the list must send
        // values that work for both.
        const start = counts === 'page' ? (page - 1) * 2 : offset;
        await answer(replyOf(...stored.slice(start, start + 2)));
        await load;
      };
      await next(list.enter());
      await next(list.more());
      // Removing 1, 2 and 4 leaves one row and lowers the stored page from 2 to 0. The next
      // request is then page 1 or offset 1, which returns 3 and 5 or 5 and 6, so row 5 isn't
      // skipped.
      for (const id of [1, 2, 4]) {
        stored = stored.filter((other) => other !== id);
        list.dropRow(new Row({ id }));
      }
      while (list.hasMore()) await next(list.more());
      expect(ids(), counts).toEqual([3, 5, 6, 7]);
    }
  });

  it('skips no row after others have removed some, with page numbers or offsets', async () => {
    for (const counts of ['page', 'offset'] as const) {
      TestBed.resetTestingModule();
      setClock('2026-03-05 09:00');
      const { list, requests, answer, ids } = open();
      let stored = [1, 2, 3, 4, 5, 6, 7];
      const next = async (load: Promise<void>) => {
        let isEnded = false;
        void load.then(() => (isEnded = true));
        // One call to `more()` can send several requests in turn, so answer them until its promise
        // has resolved.
        for (let index = requests.length - 1; !isEnded; index++) {
          const { page, offset } = requests[index];
          const start = counts === 'page' ? (page - 1) * 2 : offset;
          await answer(replyOf(...stored.slice(start, start + 2)), index);
        }
      };
      await next(list.enter());
      await next(list.more());
      expect(requests).toHaveLength(2);
      // Row 2 has gone without the list knowing. When page 2 is checked again it holds 4 and 5
      // instead of 3 and 4; the unknown row 5 shows that rows have moved up, so the list reads
      // again from page 1.
      stored = [1, 3, 4, 5, 6, 7];
      setClock('2026-03-05 09:01');
      await next(list.more());
      await next(list.more());
      expect([ids(), list.hasMore()], counts).toEqual([[1, 3, 4, 5, 6, 7], false]);
      setClock();
    }
  });

  it('reloads all rows if the user scrolls further much later', async () => {
    setClock('2026-03-05 09:00');
    const { list, requests, answer, ids } = open();
    void list.enter();
    await answer(replyOf(1, 2));
    void list.more();
    await answer(replyOf(3, 4));
    setClock('2026-03-05 09:30');
    void list.more();
    expect(requests[2]).toMatchObject({ page: 1, offset: 0 });
    await answer(replyOf(5, 1));
    // The reload is still on its way to page 2, so this call adds no request of its own. The
    // request below comes from the reload, which continues until it has the four rows that were
    // there before.
    void list.more();
    expect(requests[3]).toMatchObject({ page: 2, offset: 2 });
    await answer(replyOf(2, 3));
    expect([ids(), list.scrollToTopCount()]).toEqual([[5, 1, 2, 3], 0]);
    void list.more();
    expect(requests[4]).toMatchObject({ page: 3, offset: 4 });
    setClock();
  });

  it("shows other people's changes on later visits, without a loader", async () => {
    setClock('2026-03-05 09:00');
    const { list, requests, answer, ids, isUnderLoader } = open();
    void list.enter();
    await answer(replyOf(1, 2));
    void list.more();
    await answer(replyOf(3, 4));
    // Five seconds are too short for another check, so this visit is served from the rows already
    // loaded.
    setClock('2026-03-05 09:00:05');
    await list.enter();
    expect(requests).toHaveLength(2);

    setClock('2026-03-05 09:01');
    await list.enter();
    expect([isUnderLoader(), ids()]).toEqual([false, [1, 2, 3, 4]]);
    await answer(replyOf(5, 1));
    // The new rows are held back until all pages are in. Storing the first page at once would
    // shorten the list and lose the user's place.
    expect(ids()).toEqual([1, 2, 3, 4]);
    expect(requests[3]).toMatchObject({ page: 2, offset: 2 });
    await answer(replyOf(3, 4));
    expect([requests.length, ids(), list.scrollToTopCount()]).toEqual([4, [5, 1, 3, 4], 0]);
    setClock();
  });

  it('shows what the user has just changed on another page, without a loader', async () => {
    setClock('2026-03-05 09:00');
    const { list, requests, answer, ids, state, isUnderLoader } = open({});
    void list.enter();
    await answer(replyOf(1));
    setClock('2026-03-05 09:00:05');
    // Five seconds alone wouldn't cause a reload, as the previous test shows. It is the change,
    // made after the rows were loaded, that makes them outdated.
    state.globalState.latestChangeTime.set(now());
    await list.enter();
    expect([requests.length, isUnderLoader()]).toEqual([2, false]);
    await answer(replyOf(2));
    expect(ids()).toEqual([2]);
    setClock();
  });

  it('reloads in the background when the user returns to the app', async () => {
    setClock('2026-03-05 09:00');
    const { list, requests, answer, ids, isUnderLoader } = open({});
    void list.enter();
    await answer(replyOf(1));
    setClock('2026-03-05 09:01');
    window.dispatchEvent(new Event('focus'));
    expect([requests.length, isUnderLoader(), ids()]).toEqual([2, false, [1]]);
    await answer(replyOf(2));
    expect(ids()).toEqual([2]);
    setClock();
  });

  it('keeps the scroll position after a save, but not for another filter', async () => {
    // `isQuiet` decides whether `enter()` reloads stale rows with or without a loader. The
    // requests and rows must be the same in both cases.
    for (const isQuiet of [false, true]) {
      TestBed.resetTestingModule();
      const filter = signal('');
      const { slice, list, requests, answer, ids, state } = open({ pageSize: 2, dependsOn: filter, isQuiet });
      void list.enter();
      await answer(replyOf(1, 2));
      void list.more();
      await answer(replyOf(3, 4));

      state.markStale(slice());
      void list.enter();
      await answer(replyOf(1, 2));
      // Page 1 has been read again, but nothing is stored as page 2 fails, so the four old rows
      // stay.
      await answer(refusal);
      expect([list.hasFailed(), ids()]).toEqual([true, [1, 2, 3, 4]]);
      // The list is still stale after the failure, so this reloads from page 1 instead of adding
      // page 3.
      void list.more();
      await answer(replyOf(1, 2));
      expect(ids()).toEqual([1, 2, 3, 4]);
      await answer(replyOf(3, 5));
      expect([ids(), list.scrollToTopCount(), list.hasFailed()]).toEqual([[1, 2, 3, 5], 0, false]);
      void list.more();
      expect(requests.at(-1)).toMatchObject({ page: 3, offset: 4 });
      await answer(replyOf(6));
      expect([ids(), list.hasMore()]).toEqual([[1, 2, 3, 5, 6], false]);

      // Rows of another filter have no position worth keeping, so one page is enough, although
      // five rows were loaded before.
      filter.set('mine');
      void list.reload();
      const { length } = requests;
      await answer(replyOf(7, 8));
      expect([requests.length, ids(), list.hasMore()]).toEqual([length, [7, 8], true]);
    }
  });

  it('shows the newest of two loads, and ends both', async () => {
    const { list, answer, ids } = open();
    const loads = [list.reload(), list.reload()];
    // The second load has already cancelled the first, so the late reply to request 0 is ignored.
    // The first promise must still resolve, or whoever awaits it would hang.
    await answer(replyOf(9), 1);
    await answer(replyOf(1, 2), 0);
    await Promise.all(loads);
    expect(ids()).toEqual([9]);
  });

  // A newer load cancels older ones of its own list only. Between two lists on one slice, the load
  // numbers decide: the dialog starts first, so its rows may be replaced but must not replace
  // newer ones.
  it('shows the newest load of two lists with the same rows, whichever ends first', async () => {
    const { slice, list, answer, settle, ids } = open();
    for (const isOlderLast of [true, false]) {
      const older = new Subject<Reply>();
      const dialog = TestBed.runInInjectionContext(
        () => new PagedList({ slice, load: () => older, record: Row }),
      );
      const loads = [dialog.reload(), list.reload()];
      if (isOlderLast) await answer(replyOf(9));
      older.next(replyOf(1, 2));
      older.complete();
      await settle();
      if (!isOlderLast) await answer(replyOf(8));
      await Promise.all(loads);
      expect(ids()).toEqual([isOlderLast ? 9 : 8]);
    }
  });

  it('shows an error after a refusal, not an empty list', async () => {
    const { slice, list, answer, settle, state } = open({});
    void list.enter();
    await answer(refusal);
    expect([list.isLoaded(), list.hasFailed()]).toEqual([false, true]);
    // No toast is needed while the list has no rows, because it shows the reason itself. In the
    // first test the same refusal comes after rows had loaded, and does raise one.
    expect(danger).not.toHaveBeenCalled();
    void list.refresh();
    await answer({ message: 'rows', result: { rows: [] } });
    expect([list.isLoaded(), list.hasFailed(), list.isEmpty()]).toEqual([true, false, true]);

    // Something was added, so the list may no longer be empty.
    state.markStale(slice());
    await settle();
    expect([list.isLoaded(), list.hasFailed()]).toEqual([false, false]);
    await answer(new HttpErrorResponse({ status: 500 }));
    expect([list.isLoaded(), list.hasFailed()]).toEqual([false, true]);
  });

  it('reloads when marked stale, even while it is loading', async () => {
    const { slice, list, requests, answer, settle, state, isUnderLoader } = open({});
    // The list hasn't been entered yet, so a stale mark must not load anything.
    state.markStale(slice());
    await settle();
    expect(requests).toHaveLength(0);

    void list.enter();
    void list.enter();
    await settle();
    expect([requests.length, isUnderLoader()]).toEqual([1, false]);
    await answer(replyOf(1));
    void list.enter();
    expect(requests).toHaveLength(1);

    state.markStale(slice());
    await settle();
    expect([requests.length, isUnderLoader()]).toEqual([2, true]);
    // The running load may have read the rows before this second change, so it can't count as up
    // to date and another one starts.
    state.markStale(slice());
    await settle();
    expect(requests).toHaveLength(3);
    await answer(new HttpErrorResponse({ status: 500 }));
    // The failed load leaves the slice stale, but the mark is the one that this load started with.
    // Without that comparison the list would reload endlessly while the service is down.
    expect([requests.length, isUnderLoader()]).toEqual([3, false]);

    // After switching clients or signing out, the new list isn't loaded until it is entered.
    slice.set(new ListState<Row>());
    await settle();
    expect(requests).toHaveLength(3);
  });

  it('reloads once after a refused change', async () => {
    const { list, requests, answer, settle, ids, state } = open({});
    // The added 1 makes the time differ from the previous refusal even within the same
    // millisecond, and keeps it later than the load of the rows. The list ignores a refusal that
    // fails either test.
    const refuse = () => state.globalState.latestRefusalTime.update((time) => Math.max(time, Date.now()) + 1);
    void list.enter();
    await answer(replyOf(1, 2));
    refuse();
    await settle();
    expect([requests.length, requests[1].isRefresh, ids()]).toEqual([2, true, [1, 2]]);
    await answer(replyOf(2));
    await settle();
    // The refusal time was noted when the reload started, so the same refusal doesn't trigger
    // another one.
    expect([requests.length, ids()]).toEqual([2, [2]]);
    refuse();
    await settle();
    await answer(new HttpErrorResponse({ status: 500 }));
    await settle();
    expect(requests).toHaveLength(3);
  });

  it('loads the rows of each new search and filter, and shows them from the top', async () => {
    const filter = signal('');
    const { list, requests, answer, settle, ids } = open({ pageSize: 2, dependsOn: filter });
    void list.enter();
    await answer(replyOf(1, 2));
    list.text.set('two');
    await settle();
    // No `textOf` is given, so the service does the searching: the rows are cleared and page 1 is
    // requested with the text.
    expect([requests[1].text, requests[1].page, list.isLoaded()]).toEqual(['two', 1, false]);
    expect(list.scrollToTopCount()).toBe(1);
    await answer(replyOf(2));
    expect(ids()).toEqual([2]);
    list.text.set('');
    await settle();
    await answer(replyOf(1, 2));
    expect([requests.length, ids()]).toEqual([3, [1, 2]]);

    filter.set('mine');
    await settle();
    expect([list.isLoaded(), ids()]).toEqual([false, []]);
    filter.set('');
    await settle();
    // This reply belongs to the filter "mine", which has been cleared since, so row 5 must not
    // appear.
    await answer(replyOf(5), 3);
    await answer(replyOf(1, 2), 4);
    expect([requests.length, ids()]).toEqual([5, [1, 2]]);
  });

  it('continues a search on returning to the tab where it was interrupted', async () => {
    const { slice, list, requests, answer, settle, ids } = open();
    const [inbox, sent] = [slice(), new ListState<Row>()];
    void list.enter();
    await answer(replyOf(1, 2));
    list.text.set('two');
    await settle();
    // Changing tabs here leaves the search in the first slice unfinished: its rows are cleared,
    // and its filter key already names the new text. On the return it is the missing rows, not a
    // changed key, that start the load.
    slice.set(sent);
    void list.enter();
    await answer(replyOf(3));
    slice.set(inbox);
    void list.enter();
    expect(requests).toHaveLength(4);
    await answer(replyOf(2));
    expect([list.isLoaded(), ids()]).toEqual([true, [2]]);
  });

  // With `textOf` the list searches the rows it has, so the text is left out of the filter key and
  // typing doesn't clear them.
  it('shows a long list in steps, but searches all of it', async () => {
    const { list, answer, settle, ids } = open({ textOf: ({ id }) => `Row ${id}` });
    void list.enter();
    await answer(replyOf(...Array.from({ length: 40 }, (_, at) => at + 1)));
    expect([ids().length, list.hasMore()]).toEqual([15, true]);
    await list.more();
    expect(ids()).toHaveLength(30);
    // Row 40 lies beyond the 30 rows shown so far, so it is found only if the search covers the
    // hidden ones too. The lower-case text also checks that case is ignored.
    list.text.set('row 40');
    await settle();
    expect([ids(), list.hasMore()]).toEqual([[40], false]);
  });
});
