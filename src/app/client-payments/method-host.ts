import type { Signal } from '@angular/core';
import type { PagedList } from '@core/data/paged-list';
import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';

/** A page that shows what a client has stored to pay with: the business's about the client, or the client's own. */
export interface MethodHost {
  /** Loads what the provider says of the client; empty when nothing is stored. */
  readonly stored: PagedList<ServerRecord>;
  /** What it has loaded, also with nothing stored. */
  readonly settings: Signal<ServerRecord>;
  readonly client: Signal<ClientModel>;
  readonly clientName: Signal<string>;
  /** Whether the user may take payments from the client. */
  readonly isAllowAddPayment: boolean;
  /** With whatever is removed ends also what was taken again and again. */
  markCollectedChanged?(): void;
}
