import { inject } from '@angular/core';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';

// What the signed-in user may see of a client. Menus, tabs and routes go by the same answers.

export const seesMoney = (): boolean =>
  inject(BusinessService).trainerAllowed(TrainerModel.FINANCES_CLIENTS_PERMISSION);

export const seesPaymentMethod = (): boolean =>
  !inject(BusinessService).isLimitedBy(TrainerModel.CLIENTS_HIDE_PAYMENT_METHOD_PERMISSION);

export const seesOwnClientsOnly = (): boolean =>
  inject(BusinessService).isLimitedBy(TrainerModel.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION);

/** Nor does anybody else remove a client. */
export const mayChangeStatus = (): boolean =>
  !inject(BusinessService).isLimitedBy(TrainerModel.CLIENTS_PREVENT_CHANGING_CLIENT_STATUS_PERMISSION);
