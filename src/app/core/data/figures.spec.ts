/*
 * Tests when `Figures` reads again and which response it shows. Reads stay pending until a test
 * resolves or rejects them, so the length of `answers` is the number of reads so far. The tests
 * cause reloads by moving the clock, by setting the global change and refusal times, and by a
 * focus event on the window.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { setClock } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { Figures } from './figures';

describe('Figures', () => {
  afterEach(() => setClock());

  /** Each read waits for the test to answer it. */
  function start() {
    const answers: { resolve: (value: number) => void; reject: () => void }[] = [];
    const [shown, time] = [signal(0), signal(0)];
    const figures = TestBed.runInInjectionContext(
      () =>
        new Figures<number>({
          name: 'balance',
          time: () => time,
          read: () => new Promise((resolve, reject) => answers.push({ resolve, reject })),
          show: (value) => shown.set(value),
        }),
    );
    return { answers, figures, shown };
  }

  it('reload on a later visit, and after the user has changed something', async () => {
    const { answers, figures, shown } = start();
    const { latestChangeTime } = TestBed.inject(StateService).globalState;
    // `enter` calls `read` before its first await, so a new read is already the last answer here.
    // Without one, this resolves an old promise again, which has no effect.
    const visit = async (clock: string, answer: number) => {
      setClock(`2026-03-10 ${clock}`);
      const arrival = figures.enter();
      answers.at(-1)?.resolve(answer);
      await arrival;
      return [answers.length, shown()];
    };
    expect(await visit('09:00', 1)).toEqual([1, 1]);
    expect(await visit('09:00:10', 2)).toEqual([1, 1]);
    // Later than the read at 09:00:00, so the visit at 09:00:12 reloads although only 12 seconds
    // have passed.
    latestChangeTime.set(new Date('2026-03-10T09:00:11').getTime());
    expect(await visit('09:00:12', 3)).toEqual([2, 3]);
    expect(await visit('09:01', 4)).toEqual([3, 4]);

    // The page may enter at the same time.
    setClock('2026-03-10 10:00');
    // The first entry notes when its load began, so the second finds 10:00 instead of 09:01 and
    // doesn't start a fifth read.
    window.dispatchEvent(new Event('focus'));
    void figures.enter();
    expect(answers).toHaveLength(4);
  });

  it('show the newest response, and keep the old figures if loading fails', async () => {
    const { answers, figures, shown } = start();
    const loads = [figures.load(), figures.load()];
    answers[1].resolve(2);
    answers[0].resolve(1);
    await Promise.all(loads);
    expect(shown()).toBe(2);

    const last = figures.load();
    answers[2].reject();
    await last;
    expect([shown(), figures.hasFailed()]).toEqual([2, true]);
  });

  it('reload after a refused or unanswered change, but not if loading has failed', async () => {
    const { answers, figures } = start();
    const { latestRefusalTime } = TestBed.inject(StateService).globalState;
    // The added milliseconds put the refusal after a load requested in the same millisecond. The
    // tick runs the effect that compares the two.
    const doubt = () => {
      latestRefusalTime.set(Date.now() + answers.length + 1);
      TestBed.tick();
      return answers.length;
    };
    // Before the first `enter` or `load`, no navigation is noted, so the figures don't count as
    // visible.
    expect(doubt()).toBe(0);
    const first = figures.load();
    answers[0].resolve(1);
    await first;
    expect(doubt()).toBe(2);
    answers[1].reject();
    await new Promise((resolve) => setTimeout(resolve));
    expect(doubt()).toBe(2);
  });
});
