/*
 * Checks what a `OneRecord` reports when a read fails after an earlier one has succeeded, and how
 * `leaveWhenGone` reacts. The faults are refusals with and without a reason, and a connection
 * error. The first table repeats `load()`, as when the user asks again; the second uses
 * `reloadQuietly()`, where a connection error goes unreported but a refusal doesn't.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { ToastService } from '@core/feedback/toast.service';
import { StateService } from '@core/state/state.service';
import { leaveWhenGone } from './leave-when-gone';
import { OneRecord } from './one-record';
import { RefusedRead } from './read-reply';

describe('OneRecord', () => {
  it.each([
    ['leaves the page if the record no longer exists', new RefusedRead('This plan no longer exists.'), true],
    ['offers to try again if the service gives no reason', new RefusedRead(''), false],
    ['offers to try again after a connection error', new HttpErrorResponse({}), false],
  ])('%s', async (_, fault, isGone) => {
    const danger = vi.fn();
    TestBed.configureTestingModule({ providers: [{ provide: ToastService, useValue: { danger } }] });
    const leave = vi.fn();
    // The first `load()` takes the plan from this queue and the second takes the fault, so the
    // record is already there when the read fails.
    const answers = [Promise.resolve('plan'), Promise.reject(fault)];
    const plan = new OneRecord('plan', () => answers.shift() ?? Promise.resolve(''));
    TestBed.runInInjectionContext(() => leaveWhenGone(() => [plan], leave));

    await plan.load();
    TestBed.tick();
    expect([plan.record(), leave.mock.calls.length]).toEqual(['plan', 0]);
    await plan.load();
    TestBed.tick();
    expect([plan.hasFailed(), leave.mock.calls.length]).toEqual([true, isGone ? 1 : 0]);
    expect(danger.mock.calls).toEqual(isGone ? [['This plan no longer exists.']] : []);
    // The list that the user returns to must reload.
    expect(TestBed.inject(StateService).globalState.latestRefusalTime() > 0).toBe(isGone);
  });

  it.each([
    ['nothing after a connection error', new HttpErrorResponse({}), false],
    ['a refusal', new RefusedRead(''), true],
  ])('says %s if the user has not asked for the reload', async (_, fault, isShown) => {
    const answers = [Promise.resolve('plan')];
    const plan = new OneRecord('plan', () => answers.shift() ?? Promise.reject(fault));
    await plan.load();
    await plan.reloadQuietly();
    expect([plan.record(), plan.hasFailed()]).toEqual(['plan', isShown]);
    await plan.load();
    // After a failed `load()`, a quiet reload that fails as well must not clear the failure, not
    // even for a connection error.
    await plan.reloadQuietly();
    expect(plan.hasFailed()).toBe(true);
  });
});
