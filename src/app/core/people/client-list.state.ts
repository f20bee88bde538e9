import { signal } from '@angular/core';
import { ClientConstants } from '@core/constants/client.constants';
import { ListState, sessionSlice } from '@core/state/slice';
import type { ClientModel } from './client.model';

/** The business's clients on the screen, and the one who is open. */
class ClientsState extends ListState<ClientModel> {
  /** The status whose clients the list shows, and the search text, which stays between visits. */
  readonly activeTab = signal<string>(ClientConstants.ACTIVE_STATUS);
  readonly searchStr = signal('');
  readonly currentItem = signal<ClientModel | null>(null);
}

export const clientsState = sessionSlice(() => new ClientsState());
