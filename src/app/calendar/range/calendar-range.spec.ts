/*
 * Tests how `CalendarRange` loads, keeps, reloads and preloads events by period. The loader is a
 * fake that leaves each request open in `asked`, so that a test decides when and in which order
 * requests succeed or fail. Signals stand in for the period, filter, preload list and navigation,
 * and each step waits for `settled` before the next check. Each test starts with the week from 9
 * March requested as `asked[0]` and not yet answered.
 */
import { ErrorHandler, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type Navigation, Router } from '@angular/router';
import { setClock } from '@core/records/clock';
import { calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import { CalendarRange } from './calendar-range';
import type { Period } from './period';

interface Row {
  readonly date: string;
}
const twoDigits = (day: number) => String(day).padStart(2, '0');
/**
 * Seven days including both ends: `week(9)` runs from 2026-03-09 to 2026-03-15. The start must be
 * 25 or less to stay within March.
 */
const week = (from: number): Period => ({
  from: `2026-03-${twoDigits(from)}`,
  to: `2026-03-${twoDigits(from + 6)}`,
});

describe('CalendarRange', () => {
  const handleError = vi.fn();
  const navigation = signal({ id: 1 } as Navigation);
  const period = signal<Period | null>(null);
  const filter = signal('all');
  const next = signal<readonly Period[]>([]);
  // In the order of the calls, so the index tells which request is meant and the length how many
  // were made.
  let asked: {
    readonly from: string;
    answer: (...days: number[]) => Promise<void>;
    fail: () => Promise<void>;
  }[];
  let range: CalendarRange<Row>;
  let state: StateService;

  // The first wait lets pending promise callbacks finish, `tick` runs the effects that depend on
  // changed signals, and the second wait covers promises that those effects started.
  const settled = async () => {
    await new Promise((done) => setTimeout(done));
    TestBed.tick();
    await new Promise((done) => setTimeout(done));
  };
  const load = ({ from }: Period) =>
    new Promise<readonly Row[]>((resolve, reject) => {
      const answer = (...days: number[]) => {
        // Each number becomes one row at nine o'clock on that day of March, so a repeated number
        // gives two rows on the same day.
        resolve(days.map((day) => ({ date: `2026-03-${twoDigits(day)} 09:00:00` })));
        return settled();
      };
      const fail = () => {
        reject(new Error('Cut off'));
        return settled();
      };
      asked.push({ from, answer, fail });
    });
  const show = (value: Period) => {
    period.set(value);
    return settled();
  };
  /** The days that have events. */
  const shown = () =>
    [...range.days()].filter(([, rows]) => rows.length).map(([day]) => Number(day.slice(8)));

  beforeEach(async () => {
    // The clock is fixed before the range is created, since the age of loaded events matters in
    // the last test.
    setClock('2026-03-10 09:00');
    asked = [];
    // The mock and the signals are shared by all tests, so they are reset here. Otherwise a filter
    // or preload list would leak into the next test.
    handleError.mockClear();
    filter.set('all');
    next.set([]);
    period.set(null);
    TestBed.configureTestingModule({
      providers: [
        { provide: ErrorHandler, useValue: { handleError } },
        { provide: Router, useValue: { lastSuccessfulNavigation: navigation } },
      ],
    });
    state = TestBed.inject(StateService);
    // The injection context lets the constructor use `inject`, and the router and error handler it
    // can get are the fakes above.
    range = TestBed.runInInjectionContext(
      () =>
        new CalendarRange<Row>({
          name: 'events',
          slice: () => state.of(calendarState).events,
          period,
          dependsOn: filter,
          load,
          next,
        }),
    );
    range.enter();
    await show(week(9));
  });
  afterEach(() => setClock());

  it('loads each period once', async () => {
    expect(range.isLoaded()).toBe(false);
    await asked[0].answer(10, 9, 10);
    expect([range.isLoaded(), shown()]).toEqual([true, [9, 10]]);
    // A single day inside the loaded week needs no request, and neither does entering again.
    await show({ from: '2026-03-10', to: '2026-03-10' });
    range.enter();
    await settled();
    expect(asked).toHaveLength(1);
    await show(week(16));
    expect(asked.map(({ from }) => from)).toEqual(['2026-03-09', '2026-03-16']);
  });

  it('keeps the old events while reloading, and ignores replies from before a change', async () => {
    await asked[0].answer(9);
    state.markEventsChanged();
    await settled();
    expect([range.isLoaded(), range.isLoading(), shown()]).toEqual([true, true, [9]]);
    state.markEventsChanged();
    await settled();
    // The second change makes a new request although the first reload is still open. Its reply
    // with day 11 counts, and the late one with day 12 is dropped.
    expect(asked).toHaveLength(3);
    await asked[2].answer(11);
    await asked[1].answer(12);
    expect([range.isLoading(), shown()]).toEqual([false, [11]]);
  });

  it('also reloads other weeks after a change, once they are shown again', async () => {
    await asked[0].answer(9);
    await show(week(16));
    await asked[1].answer(16);
    state.markEventsChanged();
    await settled();
    await asked[2].answer(17);
    await show(week(9));
    // The fourth request is for the first week, whose copy dates from before the change. That copy
    // still counts as loaded while the request is open.
    expect([asked.length, range.isLoaded()]).toEqual([4, true]);
  });

  it('ignores replies for another filter', async () => {
    filter.set('one');
    await settled();
    await asked[1].answer(11);
    await asked[0].answer(9);
    expect(shown()).toEqual([11]);
    filter.set('two');
    await settled();
    // Unlike a reload, a new filter drops the old events at once, as they may not match it.
    expect([range.isLoaded(), shown()]).toEqual([false, []]);
  });

  it('tries again on the next visit after a failure', async () => {
    await asked[0].fail();
    // The count of 1 shows that a failure isn't retried by itself; the next request comes only
    // after entering again.
    expect([range.isLoaded(), range.hasFailed(), range.isLoading(), asked.length]).toEqual([
      false,
      true,
      false,
      1,
    ]);
    navigation.set({ id: 2 } as Navigation);
    range.enter();
    await settled();
    await asked[1].answer(9);
    expect([range.hasFailed(), shown()]).toEqual([false, [9]]);
    void range.load();
    await asked[2].fail();
    // With events from an earlier load on screen, a failed reload doesn't set `hasFailed`. Of the
    // two failures in this test, exactly one reaches the error handler.
    expect([range.hasFailed(), shown()]).toEqual([false, [9]]);
    expect(handleError).toHaveBeenCalledOnce();
  });

  it('still reports a failure after preloading fails too', async () => {
    next.set([week(2), week(16)]);
    await asked[0].answer(9);
    // The answer started two preloads, `asked[1]` for the 2nd and `asked[2]` for the 16th, so this
    // week is `asked[3]`. The preload that fails after it must not clear its failure.
    await show(week(23));
    await asked[3].fail();
    await asked[1].fail();
    expect([range.hasFailed(), range.isLoading()]).toEqual([true, false]);
    // Also report it if the user opens a week that is already loading.
    await show(week(16));
    await asked[2].fail();
    // Still four requests: opening the week of the 16th took over the preload in progress, whose
    // failure now counts.
    expect([range.hasFailed(), asked.length]).toEqual([true, 4]);
  });

  it('preloads the next period, but nothing while another page is open', async () => {
    next.set([week(16)]);
    await settled();
    // No preloading while the shown period is still open.
    expect(asked).toHaveLength(1);
    await asked[0].answer(9);
    // The second request is the preload, which doesn't count as loading. Its failure stays silent
    // too.
    expect([asked.length, range.isLoading()]).toEqual([2, false]);
    await asked[1].fail();
    expect(handleError).not.toHaveBeenCalled();
    // A new navigation without `enter` means that another page is in front, so the change marked
    // next causes no request.
    navigation.set({ id: 3 } as Navigation);
    state.markEventsChanged();
    await settled();
    expect(asked).toHaveLength(2);
  });

  it('reloads after ten minutes', async () => {
    await asked[0].answer(9);
    // Eleven minutes after the load at 09:00. Entering then requests the week again, while the old
    // events stay visible.
    setClock('2026-03-10 09:11');
    range.enter();
    await settled();
    expect([asked.length, shown()]).toEqual([2, [9]]);
  });
});
