import { InjectionToken, type Type } from '@angular/core';
import type { ModalHandle } from '@core/feedback/modal.service';

export interface NewClientResult {
  readonly dismissed: true;
  readonly isSuccess?: boolean;
  readonly clientId?: string;
}

type NewClientModal = Type<{ readonly handle: ModalHandle<NewClientResult> }>;

/**
 * Loads the modal for adding a client. The app provides it at startup, as it belongs to the pages for
 * clients.
 */
export const NEW_CLIENT_MODAL = new InjectionToken<(() => Promise<NewClientModal>) | null>(
  'new client modal',
  {
    providedIn: 'root',
    factory: () => null,
  },
);
