/*
 * Tests the trainer list against three trainers put into storage: an owner, an active trainer and
 * a deactivated one. No test answers a request, so the expected lists have to come from that
 * stored data. The second test also writes to the list and reads it back through the service.
 */
import { provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ToastService } from '@core/feedback/toast.service';
import { now } from '@core/records/clock';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { TrainerModel } from './trainer.model';
import { TrainerService } from './trainer.service';

describe('TrainerService', () => {
  let service: TrainerService;

  beforeEach(async () => {
    TestBed.configureTestingModule({
      providers: [provideRouter([]), provideHttpClientTesting(), { provide: ToastService, useValue: {} }],
    });
    service = TestBed.inject(TrainerService);
    const storage = TestBed.inject(StorageService);
    await storage.set(TrainerModel.CODE, [
      { id: '1', first_name: 'Mia', last_name: 'Berg', is_owner: 1, is_deactivated: 0 },
      { id: '2', first_name: 'Tom', last_name: 'Reyes', is_owner: 0, is_deactivated: 0 },
      { id: '3', first_name: 'Una', last_name: 'Lind', is_owner: 0, is_deactivated: 1 },
    ]);
    // Gives the stored list a current update time, so that it counts as fresh.
    await storage.setLatestUpdateTime(TrainerModel.CODE, now());
  });

  it('marks deactivated trainers on request, and lists "no trainer" first', async () => {
    const marks = async (options?: object) =>
      (await service.getAll(options)).map(({ deactiveStr }) => deactiveStr);
    // Without the option, even Una, who is deactivated, has no mark.
    expect(await marks()).toEqual([undefined, undefined, undefined]);
    expect(await marks({ isShowAllDeactive: true })).toEqual([undefined, undefined, '(deactivated)']);
    const all = await service.getAllWithDefault({ isShowAllDeactive: true });
    // The id '0' belongs to the entry for "no trainer", which also passes the filter for active
    // trainers below.
    expect(all.map(({ id }) => id)).toEqual(['0', '1', '2', '3']);
    expect(all[3].deactiveStr).toBe('(deactivated)');
    expect(service.getAllActiveTrainer(all).map(({ id }) => id)).toEqual(['0', '1', '2']);
    expect(service.getOwnerTrainerId(all)).toBe('1');
  });

  it("updates only the signed-in user's name in the cached list", async () => {
    const names = async () => (await service.getAll()).map(({ fullName }) => fullName);
    await service.updateTrainerLoginedInStorage(
      new UserModel({ trainer_id: '2', first: 'Tomas', last: 'Reyes' }),
    );
    expect(await names()).toEqual(['Mia Berg', 'Tomas Reyes', 'Una Lind']);
    // Both ids are set, and the account owner's wins: trainer 1 is renamed, while trainer 2 keeps
    // the name from the first update.
    const owner = new UserModel({
      account_owner_trainer_id: '1',
      trainer_id: '2',
      first: 'Mia',
      last: 'Holm',
    });
    await service.updateTrainerLoginedInStorage(owner);
    expect(await names()).toEqual(['Mia Holm', 'Tomas Reyes', 'Una Lind']);
  });
});
