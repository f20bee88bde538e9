import { inject } from '@angular/core';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { BusinessService } from '@core/people/business.service';
import { PerUserStore } from '@core/session/per-user-store';
import { StorageService } from '@core/session/storage.service';

/** The trainers selected for a tab of the dashboard. An empty list means all trainers. */
export function shownTrainers(key: string) {
  const business = inject(BusinessService);
  const storage = inject(StorageService);
  const choice = new PerUserStore<readonly string[]>(key);
  const mayChoose = () => business.trainerAllowed(TrainerConstants.CALENDAR_ALL_PERMISSION);
  return {
    mayChoose,
    get: (): readonly string[] => {
      const chosen = mayChoose() && choice.get();
      const { ownTrainerId } = storage.getUser();
      return chosen && chosen.length ? chosen : ownTrainerId ? [ownTrainerId] : [];
    },
    set: (ids: readonly string[]): void => choice.set(ids),
  };
}
