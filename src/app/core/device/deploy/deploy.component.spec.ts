/*
 * Checks the view of an update from its start to its failure. A fake `LiveUpdate` hands its
 * progress callback and the `reject` of its promise to the test, which then plays the update step
 * by step and reads the rendered page.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { LiveUpdate } from '../live-update';
import { DeployComponent } from './deploy.component';

it('shows the progress of an update, and can be closed if it fails', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const dismiss = vi.fn();
  // Both are replaced when the constructor of `DeployComponent` calls `synchronise`, so calling
  // them before `createComponent` would do nothing.
  let report: (progress: number) => void = () => undefined;
  let fail: (error: Error) => void = () => undefined;
  const synchronise = (onProgress: typeof report) => {
    report = onProgress;
    return new Promise((_, reject) => (fail = reject));
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: LiveUpdate, useValue: { synchronise } },
      { provide: IonModalToken, useValue: { dismiss } },
    ],
  });
  const fixture = TestBed.createComponent(DeployComponent);
  const page = fixture.nativeElement as HTMLElement;
  const has = (name: string) => page.querySelector(name) !== null;

  report(0.4);
  await fixture.whenStable();
  expect([has('ion-spinner'), has('ion-progress-bar'), has('button')]).toEqual([true, false, false]);
  expect(page.textContent).toContain('Updating, please wait...');
  report(1);
  await fixture.whenStable();
  expect([has('ion-spinner'), has('ion-progress-bar'), has('button')]).toEqual([false, true, false]);

  fail(new Error('offline'));
  // The rejection reaches the component's `catch` asynchronously, so the text is polled for
  // instead of read at once.
  await vi.waitFor(() => expect(page.textContent).toContain('Update failed. Please try again later.'));
  page.querySelector('button')?.click();
  expect(dismiss).toHaveBeenCalled();
  log.mockRestore();
});
