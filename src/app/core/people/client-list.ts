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

/** Everybody as last read: making ten thousand records again takes a phone a second. */
class KnownClients {
  clients: Clients = [];
  /** When the phone's list was written. Another window may have replaced that since. */
  stamp = 0;
}

const knownClients = sessionSlice(() => new KnownClients());

/**
 * The business's clients, as the phone keeps them. The stored list always holds every client, whoever is signed in;
 * `getAll` leaves out those that the user may not see.
 */
export abstract class ClientList extends BaseDataService {
  protected readonly business = inject(BusinessService);
  /** Changes to the stored list run one after the other, so that none writes back what another has replaced. */
  #changes: Promise<void> = Promise.resolve();
  /** The read that is on its way: who comes meanwhile finds its clients. */
  #reading: Promise<unknown> = Promise.resolve();

  /**
   * The clients that the user may see, or with `isAll` everybody. With a trainer, the clients of others are marked
   * `disabled`; with a list of ids too, only the disabled ones in it stay.
   */
  async getAll(isAll = false, trainerId?: Id, keptIds?: readonly string[]): Promise<Clients> {
    const everybody = await this.#readInTurn();
    const ownId = isAll ? null : this.#onlyTrainer();
    if (ownId) return everybody.filter((client) => client.trainer_id === ownId);
    if (!isAll || !trainerId) return everybody;
    const isDisabled = (client: ClientModel) => client.trainer_id !== trainerId;
    return everybody
      .filter((client) => !isDisabled(client) || !keptIds || keptIds.includes(client.id))
      .map((client) => (isDisabled(client) ? new ClientModel({ ...client, disabled: true }) : client));
  }

  /** The clients as `getAll` gives them now, without those whom a list of these ids has left out. */
  async getAllLike(ids: readonly string[], isFresh: boolean): Promise<Clients> {
    await this.#changes;
    const stamp = await this.storage.getLatestUpdateTime(ClientModel.CODE);
    const known = (await this.#getStored(stamp)) ?? [];
    const leftOut = new Set(known.map(({ id }) => id));
    for (const id of ids) leftOut.delete(id);
    if (isFresh) await this.refreshStorage();
    return (await this.getAll()).filter(({ id }) => !leftOut.has(id));
  }

  /** How long the phone's list still counts as fresh. */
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
   * Those who pay: active clients, and for a family's members its main account, as far as the user sees that; and whoever
   * is chosen already.
   */
  async getActiveMasterClients(chosenIds: readonly Id[] = []): Promise<Clients> {
    const everybody = await this.getAll();
    const seen = new Set(everybody.map(({ id }) => id));
    const paying = new Set(
      this.getByStatus(everybody, ClientModel.ACTIVE_STATUS).map(({ id, parent_family_account_id: head }) =>
        head && seen.has(head) ? head : id,
      ),
    );
    return everybody.filter(({ id }) => chosenIds.includes(id) || paying.has(id));
  }

  /** By the id of a family's main account: the names of the others. */
  async getFamilies(): Promise<ReadonlyMap<string, string>> {
    const families = new Map<string, string>();
    for (const { parent_family_account_id: head, shownName } of await this.getAll())
      if (head) families.set(head, [families.get(head), shownName].filter(Boolean).join(', '));
    return families;
  }

  /** The next read asks the service. */
  refreshStorage(): Promise<void> {
    this.#markShownStale();
    return this.refreshStorageTime(ClientModel.CODE);
  }

  /** Carries a changed client into the stored list; a new one comes first. */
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
    const known = this.state.of(knownClients);
    const stamp = await this.storage.getLatestUpdateTime(ClientModel.CODE);
    if (stamp && stamp === known.stamp && !isExpriedTime(stamp, REFRESH)) return known.clients;
    const stored = await this.readStorageData<Clients>(ClientModel.CODE, REFRESH);
    // Nothing is known, and the user has been told why.
    if (!Array.isArray(stored.payload)) throw new EmptyError();
    known.clients = toClients(stored.payload);
    known.stamp = stored.stamp;
    return known.clients;
  }

  /** The phone's list as it was written at that time, however long ago. */
  #getStored(stamp: number): Clients | Promise<Clients | null> {
    const known = this.state.of(knownClients);
    return stamp && stamp === known.stamp ? known.clients : this.storage.get<Clients>(ClientModel.CODE);
  }

  /** Without a stored list there is nothing to change: the next read brings all clients as they are by then. */
  #change(change: (clients: Clients) => Clients): Promise<void> {
    this.#markShownStale();
    this.#changes = this.#changes.then(async () => {
      // A read that is under way may not know of the change yet: it must not replace the list.
      this.storage.startLoad(ClientModel.CODE);
      const known = this.state.of(knownClients);
      const stamp = await this.storage.getLatestUpdateTime(ClientModel.CODE);
      const clients = await this.#getStored(stamp);
      // Perhaps it only couldn't be read.
      if (!Array.isArray(clients)) return this.refreshStorageTime(ClientModel.CODE);
      const changed = change(clients);
      await this.storage.set(ClientModel.CODE, changed);
      if (!stamp) return;
      // As old as before, but other windows notice that it isn't the list that they know.
      await this.storage.setLatestUpdateTime(ClientModel.CODE, stamp + 1);
      if (stamp === known.stamp) Object.assign(known, { clients: changed, stamp: stamp + 1 });
    });
    return this.#changes;
  }

  /** The list on the screen is read anew on the next visit. */
  #markShownStale(): void {
    this.state.markStale(this.state.of(clientsState));
  }

  /** The id of the signed-in staff member who may see only the clients assigned to them. */
  #onlyTrainer(): Id {
    const { trainer_id } = this.state.globalState.user();
    const isLimited = this.business.trainerAllowed(
      TrainerConstants.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION,
    );
    return isLimited ? trainer_id : null;
  }
}

/** Who was marked for one list is not so for all. */
function toClients(rows: readonly unknown[]): Clients {
  return ClientModel.ofRows(rows).map((client) =>
    client.disabled ? new ClientModel({ ...client, disabled: false }) : client,
  );
}
