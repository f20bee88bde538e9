/*
 * Opens the dialog with three removed clients, unticks the first refund and presses each answer in
 * turn. The rows come from the real `removedRows`, so the path from booking data to the dismissed
 * result is covered in one go.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { removedRows } from './booked-clients';
import { EventBookedClientPopupComponent } from './event-booked-client-popup.component';

it.each<[answer: string, result: object]>([
  ['Yes, send email', { confirm: true, refundClientIds: ['3'] }],
  ['No', { confirm: false, refundClientIds: ['3'] }],
  ['Back', { refundClientIds: [] }],
])('"%s" refunds the ticked clients, and nobody if the dialog is closed', async (answer, result) => {
  const dismiss = vi.fn();
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: IonModalToken, useValue: { dismiss } }],
  });
  const fixture = TestBed.createComponent(EventBookedClientPopupComponent);
  // Only clients 1 and 3 get a tick box. The third has no message, which `removedRows` turns into
  // an empty string.
  const booked = {
    1: { client_id: '1', type: 'checkbox', message: 'Refund $20.00' },
    2: { client_id: '2', type: '', message: 'Nothing to refund' },
    3: { client_id: '3', type: 'checkbox' },
  };
  // Clients 2 and 3 are left out, so their rows are built without any client info.
  const event_clients = [{ client_id: '1', client_info: { first: '<i>Ann</i>', last: 'Lee' }, charged: 0 }];
  fixture.componentRef.setInput('templates', removedRows(['1', '2', '3'], booked, { event_clients }));
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  expect(page.textContent).toContain('Ann');
  const boxes = [...page.querySelectorAll<HTMLInputElement>('input')];
  // Both refunds start ticked; the click below leaves only client 3.
  expect(boxes.map(({ checked }) => checked)).toEqual([true, true]);
  boxes[0]?.click();
  await fixture.whenStable();
  [...page.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === answer)?.click();
  await fixture.whenStable();
  expect(dismiss.mock.lastCall).toEqual([{ dismissed: true, ...result }]);
});
