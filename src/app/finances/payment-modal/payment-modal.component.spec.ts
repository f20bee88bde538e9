import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { PaymentCategoryService } from '../payment-category.service';
import { PaymentModel } from '../payment.model';
import { PaymentTypeModel } from '../payment-type.model';
import { PaymentTypeService } from '../payment-type.service';
import { PaymentModal } from './payment-modal.component';

it('takes a payment from the client who is chosen', async () => {
  const client = new ClientModel({ id: '7', full_name: 'Ada Lovelace' });
  const dismiss = vi.fn();
  const danger = vi.fn();
  const types = [new PaymentTypeModel(), new PaymentTypeModel({ value: 'cash', title: 'Cash' })];
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideHttpClientTesting(),
      { provide: IonModalToken, useValue: { dismiss } },
      { provide: ModalService, useValue: { openModal: () => Promise.resolve({ client }) } },
      { provide: ToastService, useValue: { danger, info: vi.fn() } },
      { provide: ClientService, useValue: { getActiveMasterClients: () => Promise.resolve([client]) } },
      { provide: PaymentCategoryService, useValue: { getAllWithDefault: () => Promise.resolve([]) } },
      { provide: PaymentTypeService, useValue: { getPaymentTypes: () => Promise.resolve(types) } },
    ],
  });
  const fixture = TestBed.createComponent(PaymentModal);
  const date = new Date(2026, 2, 11, 0, 30).toISOString();
  fixture.componentRef.setInput('_payment', new PaymentModel({ date, amount: 16.9915 }));
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  const save = () => page.querySelector<HTMLElement>('app-save-footer button')?.click();

  save();
  expect(danger).toHaveBeenCalledExactlyOnceWith('Please choose received from!');
  page.querySelector<HTMLElement>('.value')?.click();
  await fixture.whenStable();
  expect(page.textContent).toContain('Ada Lovelace');
  expect(page.textContent).toContain('No email address has been set for this client');

  save();
  const sent = TestBed.inject(HttpTestingController).expectOne(({ url }) =>
    url.endsWith('/data/set/payment/'),
  );
  expect(JSON.parse(sent.request.body as string).payment).toMatchObject({
    client_id: '7',
    date: '2026-03-11 00:00:00',
    amount: 16.99,
    type: 'cash',
  });
  sent.flush({ message: 'payment', result: { payment: { success: '12' } } });
  await vi.waitFor(() => expect(dismiss).toHaveBeenCalledWith({ id: '12' }, 'added'));
});
