import { inject } from '@angular/core';
import { EmptyError } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { clientsState } from '@core/people/client-list.state';
import { isExpriedTime, now } from '@core/records/clock';
import { sessionSlice } from '@core/state/slice';
import { BusinessService } from './business.service';
import { ClientModel } from './client.model';

type Id = string | null | undefined;
type Clients = readonly ClientModel[];

const REFRESH = AppConstants.TIME_REFRESH_15MINS;

/** All clients as last read. Kept in memory, as creating ten thousand records takes a phone a second. */
class ClientCache {
  clients: Clients = [];
  /**
   * When the stored list was saved. If it differs from the latest time, another window has replaced the list.
   */
  stamp = 0;
}

const clientCache = sessionSlice(() => new ClientCache());

/** Maps the id of each master account to the names of the other family members. */
export function familyNames(clients: Clients): ReadonlyMap<string, string> {
  const families = new Map<string, string>();
  for (const { parent_family_account_id: head, shownName } of clients)
    if (head) families.set(head, [families.get(head), shownName].filter(Boolean).join(', '));
  return families;
}

/**
 * The business's clients, cached on the device. The cache always contains all clients, while `getAll` leaves
 * out those that the user can't see.
 */
export abstract class ClientList extends BaseDataService {
  protected readonly business = inject(BusinessService);
  /** Changes to the stored list run one after another, so that they don't overwrite each other. */
  #changes: Promise<void> = Promise.resolve();
  /** The load that is still running. Later calls wait for it and use its result. */
  #reading: Promise<unknown> = Promise.resolve();

  /**
   * Returns the clients that the user can see, or all of them with `isAll`. If a trainer is given too, the
   * clients of other trainers are marked `disabled`, and `keptIds` limits which of those are included.
   */
  async getAll(isAll = false, trainerId?: Id, keptIds?: readonly string[]): Promise<Clients> {
    const everybody = await this.#readInTurn();
    const ownId = isAll ? null : this.#limitedTrainerId();
    if (ownId) return everybody.filter((client) => client.trainer_id === ownId);
    if (!isAll || !trainerId) return everybody;
    const isDisabled = (client: ClientModel) => client.trainer_id !== trainerId;
    return everybody
      .filter((client) => !isDisabled(client) || !keptIds || keptIds.includes(client.id))
      .map((client) => (isDisabled(client) ? new ClientModel({ ...client, disabled: true }) : client));
  }

  /**
   * Updates a list that may have been filtered: returns clients with these ids and new clients, but not those
   * that were left out before. With `isFresh`, they are loaded from the service.
   */
  async getAllLike(ids: readonly string[], isFresh: boolean): Promise<Clients> {
    await this.#changes;
    const stamp = await this.storage.getLatestUpdateTime(ClientModel.CODE);
    const known = (await this.#getStored(stamp)) ?? [];
    const hiddenIds = new Set(known.map(({ id }) => id));
    for (const id of ids) hiddenIds.delete(id);
    if (isFresh) await this.refreshStorage();
    return (await this.getAll()).filter(({ id }) => !hiddenIds.has(id));
  }

  /** How much longer the cached list is fresh, in milliseconds. */
  async getFreshTime(): Promise<number> {
    const stamp = await this.storage.getLatestUpdateTime(ClientModel.CODE);
    return Math.max(0, stamp + AppConstants.TIME_REFRESH_15MINS - now());
  }

  getById(clients: Clients, id: Id): ClientModel | undefined {
    return clients.find((client) => client.id === id);
  }

  async getByIdAsync(id: Id): Promise<ClientModel | undefined> {
    return this.getById(await this.getAll(), id);
  }

  getAgeById(clients: Clients, id: Id): number | null {
    return this.getById(clients, id)?.age ?? null;
  }

  getPhotoById(clients: Clients, id: Id): string | null {
    return this.getById(clients, id)?.photo_filename_webpath || null;
  }

  getByStatus(clients: Clients = [], status: string): Clients {
    return clients.filter((client) => client.status === status);
  }

  async getActiveClients(): Promise<Clients> {
    return this.getByStatus(await this.getAll(), ClientModel.ACTIVE_STATUS);
  }

  /**
   * Returns active clients who pay for themselves, and the master account of each family with an active
   * member. Members whose master account the user can't see are listed instead. `chosenIds` are always
   * included.
   */
  async getActiveMasterClients(chosenIds: readonly Id[] = []): Promise<Clients> {
    const everybody = await this.getAll();
    const visibleIds = new Set(everybody.map(({ id }) => id));
    const payerIds = new Set(
      this.getByStatus(everybody, ClientModel.ACTIVE_STATUS).map(({ id, parent_family_account_id: head }) =>
        head && visibleIds.has(head) ? head : id,
      ),
    );
    return everybody.filter(({ id }) => chosenIds.includes(id) || payerIds.has(id));
  }

  getFamilies = async (): Promise<ReadonlyMap<string, string>> => familyNames(await this.getAll());

  /** Makes the next read request the list from the service. */
  refreshStorage(): Promise<void> {
    this.#markListStale();
    return this.refreshStorageTime(ClientModel.CODE);
  }

  /** Updates a client in the stored list, or adds a new one at the top. */
  updateInStorage(client: ClientModel): Promise<void> {
    return this.#change((clients) => {
      const isKnown = clients.some(({ id }) => id === client.id);
      return isKnown
        ? clients.map((other) => (other.id === client.id ? client : other))
        : [client, ...clients];
    });
  }

  deleteInStorage(id: string): Promise<void> {
    return this.#change((clients) => clients.filter((client) => client.id !== id));
  }

  async #readInTurn(): Promise<Clients> {
    await this.#changes;
    const before = this.#reading;
    const read = before.catch(() => undefined).then(() => this.#read());
    this.#reading = read;
    return read;
  }

  async #read(): Promise<Clients> {
    const known = this.state.of(clientCache);
    const stamp = await this.storage.getLatestUpdateTime(ClientModel.CODE);
    if (stamp && stamp === known.stamp && !isExpriedTime(stamp, REFRESH)) return known.clients;
    const stored = await this.readStorageData<Clients>(ClientModel.CODE, REFRESH);
    // The list couldn't be loaded and isn't cached. The user has already seen an error message.
    if (!Array.isArray(stored.payload)) throw new EmptyError();
    known.clients = toClients(stored.payload);
    known.stamp = stored.stamp;
    return known.clients;
  }

  /** The stored list from that time, even if it has expired. */
  #getStored(stamp: number): Clients | Promise<Clients | null> {
    const known = this.state.of(clientCache);
    return stamp && stamp === known.stamp ? known.clients : this.storage.get<Clients>(ClientModel.CODE);
  }

  /** Does nothing if no list is stored, as the next read loads all clients anyway. */
  #change(change: (clients: Clients) => Clients): Promise<void> {
    this.#markListStale();
    this.#changes = this.#changes.then(async () => {
      // A load that is already running may not include this change, so its result must not be stored.
      this.storage.startLoad(ClientModel.CODE);
      const known = this.state.of(clientCache);
      const stamp = await this.storage.getLatestUpdateTime(ClientModel.CODE);
      const clients = await this.#getStored(stamp);
      // The list may exist but have been unreadable, so load it again.
      if (!Array.isArray(clients)) return this.refreshStorageTime(ClientModel.CODE);
      const changed = change(clients);
      await this.storage.set(ClientModel.CODE, changed);
      if (!stamp) return;
      // Keep the age of the list, but change the time slightly so that other windows notice the change.
      await this.storage.setLatestUpdateTime(ClientModel.CODE, stamp + 1);
      if (stamp === known.stamp) Object.assign(known, { clients: changed, stamp: stamp + 1 });
    });
    return this.#changes;
  }

  /** Makes the client list page reload. */
  #markListStale(): void {
    this.state.markStale(this.state.of(clientsState));
  }

  /** The id of a signed-in trainer who can only see their own clients, or null. */
  #limitedTrainerId(): Id {
    const { trainer_id } = this.state.globalState.user();
    const isLimited = this.business.trainerAllowed(
      TrainerConstants.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION,
    );
    return isLimited ? trainer_id : null;
  }
}

/** Clears `disabled`, which only applies to one particular list. */
function toClients(rows: readonly unknown[]): Clients {
  return ClientModel.ofRows(rows).map((client) =>
    client.disabled ? new ClientModel({ ...client, disabled: false }) : client,
  );
}
