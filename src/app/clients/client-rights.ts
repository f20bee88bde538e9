import { inject } from '@angular/core';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';
import { StorageService } from '@core/session/storage.service';

// What the signed-in user may see of a client. Menus, tabs and routes go by the same answers.

export const seesMoney = (): boolean =>
  inject(BusinessService).trainerAllowed(TrainerModel.FINANCES_CLIENTS_PERMISSION);

/** This right takes something away. The owner, who has every right, loses nothing by it. */
export const seesPaymentMethod = (): boolean =>
  !inject(StorageService).getUser().trainer_id ||
  !inject(BusinessService).trainerAllowed(TrainerModel.CLIENTS_HIDE_PAYMENT_METHOD_PERMISSION);
