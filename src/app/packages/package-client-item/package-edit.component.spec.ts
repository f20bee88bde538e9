import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import type { Typed } from '@core/page/typed';
import { ClientPackageModel } from '../client-package.model';
import { PackageEditComponent } from './package-edit.component';

it('closes an unchanged package without a question', async () => {
  const modal = { provide: IonModalToken, useValue: {} };
  TestBed.configureTestingModule({ providers: [provideRouter([]), modal] });
  const form = TestBed.createComponent(PackageEditComponent);
  form.componentRef.setInput('package', new ClientPackageModel({ id: '1', name: 'Ten', count_sessions: 10 }));
  form.detectChanges();
  const { typed } = form.componentInstance as unknown as { readonly typed: Typed<object> };
  expect(await typed.mayLeave()).toBe(true);
});
