import { InjectionToken, type Type } from '@angular/core';
import type { ModalHandle } from '@core/feedback/modal.service';

export interface NewClientResult {
  readonly dismissed: true;
  readonly isSuccess?: boolean;
  readonly clientId?: string;
}

type NewClientModal = Type<{ readonly handle: ModalHandle<NewClientResult> }>;

/** Loads the modal that adds a client. It lies with the clients' own pages, so the app's start hands it in. */
export const NEW_CLIENT_MODAL = new InjectionToken<(() => Promise<NewClientModal>) | null>(
  'new client modal',
  {
    providedIn: 'root',
    factory: () => null,
  },
);
