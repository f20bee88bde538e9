import { signal } from '@angular/core';
import { ClientConstants } from '@core/constants/client.constants';
import { ListState, sessionSlice } from '@core/state/slice';
import type { ClientModel } from './client.model';

/** The client list page, and the client who is currently open. */
class ClientsState extends ListState<ClientModel> {
  /** The status tab and the search text, which are kept between visits. */
  readonly activeTab = signal<string>(ClientConstants.ACTIVE_STATUS);
  readonly searchStr = signal('');
  readonly currentItem = signal<ClientModel | null>(null);
}

export const clientsState = sessionSlice(() => new ClientsState());
