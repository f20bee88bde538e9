/*
 * Renders the confirmation with a fake modal handle and checks what it passes to dismiss. The
 * open() helper builds the page from given series changes, and proceed() clicks the footer button
 * and returns the latest dismissal. Both wait for the fixture to settle, so that the page and the
 * mock are up to date when they are read.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { EventRecurringChangesConfirmation } from './event-recurring-changes-confirmation.component';
import type { SeriesChanges } from './series-changes';

async function open(info: SeriesChanges) {
  const dismiss = vi.fn();
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: IonModalToken, useValue: { dismiss } }],
  });
  const fixture = TestBed.createComponent(EventRecurringChangesConfirmation);
  // The edited event has id 7, so a full class with that id must not be asked about.
  for (const [name, value] of Object.entries({ info, isClass: true, eventId: '7' }))
    fixture.componentRef.setInput(name, value);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  const proceed = async () => {
    page.querySelector<HTMLElement>('app-save-footer button')?.click();
    await fixture.whenStable();
    return dismiss.mock.lastCall?.[0] as unknown;
  };
  return { page, proceed, dismiss };
}

const action_for_clients = {
  'Ann Lee': { action: 'will be added to', events: ['Tue 5 Jan'] },
  Ben: { action: 'stays' },
};

it('increases full classes or adds clients to the waiting list', async () => {
  const full_events = ['7', '8', '9'].map((id) => ({ id, date: `Class ${id}` }));
  const { page, proceed } = await open({ action_for_clients, full_events });
  expect(page.textContent).toContain('✔ Ann Lee will be added to');
  expect(page.textContent).not.toContain('Class 7');
  // The wait-list option comes first in each radio group, so index 0 moves class 9 off the
  // preselected increase while class 8 keeps it.
  page.querySelectorAll<HTMLInputElement>('[name=full-9]')[0]?.click();
  expect(await proceed()).toEqual({
    dismissed: true,
    isConfirm: true,
    fullEvents: { 8: 'increase_class_max_number', 9: 'to_wait_list' },
  });
});

it('asks nothing if no class is full, and closes if there are no changes', async () => {
  const { page, proceed } = await open({ action_for_clients, full_events: [{ id: '7', date: '' }] });
  expect(page.querySelector('input')).toBeNull();
  expect(await proceed()).toEqual({ dismissed: true, isConfirm: true });
  // TestBed can't be configured again once it has created a component, so it is reset before the
  // second open().
  TestBed.resetTestingModule();
  expect((await open({})).dismiss.mock.calls).toEqual([[{ dismissed: true }]]);
});
