/*
 * Renders the cancellation popup for one client's booking and checks whether the text about money
 * staying in their balance appears. Each case varies just the booking's charge and reconciled
 * flag.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { EventModel } from '../event.model';
import { EventCancelComponent } from './event-cancel.component';

// The first two cases share a charge of 20, so is_reconciled alone flips the result. The third
// shows that a charge of 0 doesn't count as paid.
it.each([
  ['paid in advance', { charged: 20 }, true],
  ['reconciled', { charged: 20, is_reconciled: 1 }, false],
  ['not paid yet', { charged: 0 }, false],
])('says what happens to the money if a booking is %s', async (_, booking, isSaid) => {
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: IonModalToken, useValue: {} }],
  });
  const fixture = TestBed.createComponent(EventCancelComponent);
  const event = new EventModel({
    date: '2027-01-05 18:00:00',
    event_clients: [{ client_id: '1', ...booking }],
  });
  fixture.componentRef.setInput('event', event);
  // Needed because isCancel defaults to false, and the sentence belongs to the cancelling branch
  // of the template.
  fixture.componentRef.setInput('isCancel', true);
  fixture.componentRef.setInput('send', () => Promise.resolve(true));
  await fixture.whenStable();
  expect((fixture.nativeElement as HTMLElement).textContent.includes('stays in their balance')).toBe(isSaid);
});
