/*
 * Checks what the removal popup tells clients about money paid online. Each case combines a user,
 * event fields and a booking, renders the popup and reads the outcome from its text.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { EventModel } from '../event.model';
import { EventDeleteComponent } from './event-delete.component';

// The last column is the final word of the sentence about online payments: "back" for a refund,
// "balance" if the money stays, and undefined if the sentence must be absent.
it.each([
  ['was booked online', {}, {}, {}, 'back'],
  ["was booked online and the trainer can't refund", { trainer_id: '5' }, {}, {}, 'balance'],
  ['was booked with a package', {}, {}, { client_package_name: 'Ten' }, undefined],
  ['was reconciled', {}, {}, { is_reconciled: 1 }, undefined],
  ['has been cancelled', {}, { cancelled: 1 }, {}, 'back'],
])('says whether clients are refunded if a class %s', async (_, user, fields, booking, said) => {
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: IonModalToken, useValue: {} }],
  });
  // Must come before the component is created, because the popup asks for the trainer's permission
  // once, during construction.
  TestBed.inject(StorageService).setUser(new UserModel(user));
  const fixture = TestBed.createComponent(EventDeleteComponent);
  // Starts from a booked client. The case's own fields are spread last, so they add to or override
  // these.
  const event_clients = [{ client_id: '1', is_booked: 1, ...booking }];
  fixture.componentRef.setInput(
    'event',
    new EventModel({ date: '2027-01-05 18:00:00', event_clients, ...fields }),
  );
  fixture.componentRef.setInput('send', () => Promise.resolve(true));
  await fixture.whenStable();
  // The group captures the word before the full stop, so "they get that back." gives "back".
  // Without a match, ?. turns the null into undefined.
  expect(/paid online, [^.]* (\w+)\./.exec((fixture.nativeElement as HTMLElement).textContent)?.[1]).toBe(
    said,
  );
});
