import { inject } from '@angular/core';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from './business.service';
import { NEW_CLIENT_MODAL } from './new-client-modal';
import { TrainerModel } from './trainer.model';

/** Lets users add a client while they are selecting one. `add` returns the new client's id. */
export function injectNewClient() {
  const load = inject(NEW_CLIENT_MODAL);
  const modal = inject(ModalService);
  return {
    isAllowed: load !== null && inject(BusinessService).trainerAllowed(TrainerModel.CLIENTS_PERMISSION),
    add: async (): Promise<string | undefined> => {
      const component = await load?.();
      const result = component && (await modal.openModal(component));
      return result?.isSuccess ? result.clientId : undefined;
    },
  };
}
