/*
 * Checks when `openModal` resolves to undefined instead of opening something: while the same
 * component is open, and while the router is on its way to another path. `ModalController.create`
 * is mocked, so that the tests decide when a modal closes, or can tell from an error that it was
 * requested.
 */
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { AngularDelegate } from '@ionic/angular/common';
import { ModalController } from '@ionic/angular/modal-controller';
import { ModalService } from './modal.service';

class Menu {}
const DELEGATE = { provide: AngularDelegate, useValue: {} };

it('opens a modal only once after a double tap', async () => {
  const closings: (() => void)[] = [];
  const present = vi.fn();
  vi.spyOn(ModalController.prototype, 'create').mockImplementation(() => {
    const closed = new Promise((done) => closings.push(() => done({ data: 'chosen' })));
    const modal = { present, onWillDismiss: () => closed, onDidDismiss: () => closed };
    // The service also adds event listeners to the modal, so it has to be an event target.
    return Promise.resolve(Object.assign(new EventTarget(), modal) as unknown as HTMLIonModalElement);
  });
  TestBed.configureTestingModule({ providers: [DELEGATE] });
  const modals = TestBed.inject(ModalService);

  const first = modals.openModal(Menu);
  // The controller is loaded by a dynamic import, so `create` is called some time later.
  await vi.waitFor(() => expect(closings).toHaveLength(1));
  expect(await modals.openModal(Menu)).toBeUndefined();
  closings[0]?.();
  expect(await first).toBe('chosen');
  // Closing has removed the component from the open ones, so it can open again.
  void modals.openModal(Menu);
  await vi.waitFor(() => expect(closings).toHaveLength(2));
  expect(present).toHaveBeenCalledTimes(2);
});

it('opens no modal while another page is opening', async () => {
  vi.spyOn(ModalController.prototype, 'create').mockRejectedValue(new Error('Opened'));
  let arrive = (): void => undefined;
  const page = {
    path: 'next',
    canMatch: [() => new Promise<true>((done) => (arrive = () => done(true)))],
    children: [],
  };
  TestBed.configureTestingModule({ providers: [provideRouter([page]), DELEGATE] });
  const modals = TestBed.inject(ModalService);
  const navigation = TestBed.inject(Router).navigateByUrl('/next');
  await vi.waitFor(() => expect(TestBed.inject(Router).currentNavigation()).not.toBeNull());
  expect(await modals.openModal(Menu)).toBeUndefined();
  arrive();
  await navigation;
  // The error comes from `create`, which shows that the modal is no longer held back.
  await expect(modals.openModal(Menu)).rejects.toThrow('Opened');
});
