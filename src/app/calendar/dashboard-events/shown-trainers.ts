import { inject } from '@angular/core';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { BusinessService } from '@core/people/business.service';
import { PerUserStore } from '@core/session/per-user-store';
import { StorageService } from '@core/session/storage.service';

/** The trainers selected for a tab of the dashboard. An empty list means all. Without a choice, it's the user. */
export function shownTrainers(key: string) {
  const business = inject(BusinessService);
  const storage = inject(StorageService);
  const choice = new PerUserStore<readonly string[] | undefined>(key);
  const mayChoose = () => business.trainerAllowed(TrainerConstants.CALENDAR_ALL_PERMISSION);
  return {
    mayChoose,
    get: (): readonly string[] => {
      const { ownTrainerId } = storage.getUser();
      return (mayChoose() && choice.get()) || (ownTrainerId ? [ownTrainerId] : []);
    },
    set: (ids: readonly string[] | undefined): void => choice.set(ids),
  };
}
