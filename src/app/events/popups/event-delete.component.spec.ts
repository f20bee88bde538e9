import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { EventModel } from '../event.model';
import { EventDeleteComponent } from './event-delete.component';

it.each([
  ['was booked online', {}, {}, true],
  ['was booked with a package', {}, { client_package_name: 'Ten' }, false],
  ['was reconciled', {}, { is_reconciled: 1 }, false],
  ['has been cancelled', { cancelled: 1 }, {}, true],
])('says whether clients are refunded if a class %s', async (_, fields, booking, isSaid) => {
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: IonModalToken, useValue: {} }],
  });
  const fixture = TestBed.createComponent(EventDeleteComponent);
  const event_clients = [{ client_id: '1', is_booked: 1, ...booking }];
  fixture.componentRef.setInput(
    'event',
    new EventModel({ date: '2027-01-05 18:00:00', event_clients, ...fields }),
  );
  fixture.componentRef.setInput('send', () => Promise.resolve(true));
  await fixture.whenStable();
  expect((fixture.nativeElement as HTMLElement).textContent.includes('get that back')).toBe(isSaid);
});
