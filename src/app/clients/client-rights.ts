import { inject } from '@angular/core';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';

// The signed-in user's permissions concerning clients, shared by menus, tabs and routes.

export const canSeeFinances = (): boolean =>
  inject(BusinessService).trainerAllowed(TrainerModel.FINANCES_CLIENTS_PERMISSION);

export const canSeePaymentMethod = (): boolean =>
  !inject(BusinessService).isLimitedBy(TrainerModel.CLIENTS_HIDE_PAYMENT_METHOD_PERMISSION);

/** Packages, memberships and products. */
export const maySell = (): boolean =>
  inject(BusinessService).trainerAllowed(TrainerModel.CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION);

/** Either permission is enough, as trainers can have one without the other. */
export function seesOwnClientsOnly(): boolean {
  const business = inject(BusinessService);
  return [
    TrainerModel.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION,
    TrainerModel.CLIENTS_ACCESS_ASSIGNED_CLIENTS_DATA_PERMISSION,
  ].some((key) => business.isLimitedBy(key));
}

/** Also required for deleting a client. */
export const mayChangeStatus = (): boolean =>
  !inject(BusinessService).isLimitedBy(TrainerModel.CLIENTS_PREVENT_CHANGING_CLIENT_STATUS_PERMISSION);
