import type { Signal } from '@angular/core';
import type { PagedList } from '@core/data/paged-list';
import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';

/** A page that shows a client's payment method: either the business's page or the client's own. */
export interface MethodHost {
  /** Loads the provider's data about the client. Empty without a payment method. */
  readonly stored: PagedList<ServerRecord>;
  /** The loaded data, even without a payment method. */
  readonly settings: Signal<ServerRecord>;
  readonly client: Signal<ClientModel>;
  readonly clientName: Signal<string>;
  readonly isAllowAddPayment: boolean;
  /** Called after the payment method was removed, as recurring payments may have ended too. */
  markCollectedChanged?(): void;
}
