import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { ModalService } from './modal.service';

class Menu {}

it('opens nothing twice, also when a second tap has loaded for longer', async () => {
  const closings: (() => void)[] = [];
  const present = vi.fn();
  const create = () => {
    const closed = new Promise((done) => closings.push(() => done({ data: 'chosen' })));
    return Promise.resolve({ present, onWillDismiss: () => closed, onDidDismiss: () => closed });
  };
  const controller = { create };
  TestBed.configureTestingModule({ providers: [{ provide: ModalController, useValue: controller }] });
  const modals = TestBed.inject(ModalService);

  const first = modals.openModal(Menu);
  await vi.waitFor(() => expect(closings).toHaveLength(1));
  expect(await modals.openModal(Menu)).toBeUndefined();
  closings[0]?.();
  expect(await first).toBe('chosen');
  void modals.openModal(Menu);
  await vi.waitFor(() => expect(closings).toHaveLength(2));
  expect(present).toHaveBeenCalledTimes(2);
});
