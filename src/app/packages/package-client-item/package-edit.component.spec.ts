/*
 * Checks the state in which the edit form of a client's package opens: leaving it untouched asks
 * nothing, and the renewal switch follows the package's renewal and expiry date. Both tests render
 * the component through `open`, with an empty object in place of the modal.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import type { EditedForm } from '@core/page/edited-form';
import { ClientPackageModel } from '../client-package.model';
import { PackageEditComponent } from './package-edit.component';

/**
 * Fields in `record` override the defaults. The package must be set before the first
 * `detectChanges`, which runs `ngOnInit` and reads it.
 */
function open(record: object) {
  const modal = { provide: IonModalToken, useValue: {} };
  TestBed.configureTestingModule({ providers: [provideRouter([]), modal] });
  const form = TestBed.createComponent(PackageEditComponent);
  form.componentRef.setInput(
    'package',
    new ClientPackageModel({ id: '1', name: 'Ten', count_sessions: 10, ...record }),
  );
  form.detectChanges();
  return form;
}

it.each([{}, { renew: 1, expiry_date: '2031-07-15' }])(
  'an unchanged package closes without a question: %o',
  async (record) => {
    const form = open(record);
    // `edited` is protected, hence the cast.
    const { edited } = form.componentInstance as unknown as { readonly edited: EditedForm<object> };
    expect(await edited.mayLeave()).toBe(true);
  },
);

it.each([
  ['keeps the renewal that a package with an expiry date already has', 1, true],
  ['offers no renewal for other packages with an expiry date', 0, false],
])('%s', (_title, renew, isOn) => {
  const form = open({ renew, expiry_date: '2031-07-15' });
  // A switch that is on must stay enabled, so that renewal can still be turned off.
  const renewal = (form.nativeElement as HTMLElement).querySelector('app-renewal-field [role=switch]');
  expect(renewal).toHaveProperty('checked', isOn);
  expect(renewal).toHaveProperty('disabled', !isOn);
});
