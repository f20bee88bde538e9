import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { UserModel } from '@core/session/user.model';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';
import { ClientAvatarComponent } from '../client-avatar.component';
import { ClientModel } from '../client.model';
import { ClientService } from '../client.service';
import { refetchIfNotFound } from '../missing-client';
import { injectNewClient } from '../new-client';

addIcons({ checkmarkOutline });

export interface ClientsSelection {
  readonly dismissed: true;
  /** The new selection, if `isChanges` is set. */
  readonly selectedIds?: readonly string[];
  readonly isChanges?: boolean;
  /** The updated list if it was reloaded here. The caller should use it from now on. */
  readonly clients?: readonly ClientModel[];
}

/** A modal for selecting any number of clients. */
@Component({
  selector: 'app-client-selection-component',
  imports: [PlainDirective, ClientAvatarComponent, IonIcon, SelectionFrameComponent],
  templateUrl: './client-selection.component.html',
  styleUrl: '../selection.css',
})
export class ClientSelectionComponent {
  readonly handle = injectModal<ClientsSelection>();
  readonly #alert = inject(AlertService);
  readonly #clientService = inject(ClientService);
  readonly #loader = inject(LoaderService);

  /** The clients to choose from, in this order. Those marked `disabled` can't be selected. */
  readonly clients = input<readonly ClientModel[]>([]);
  readonly selectedIds = input<readonly string[] | null>([]);
  /** Saves changes after asking. Resolves to the latest selection, or to null if it wasn't saved. */
  readonly store = input<(chosen: readonly string[]) => Promise<readonly string[] | null>>();
  /** Offer "All clients". If none are selected at first, that means all. */
  readonly isShowSelectAll = input(false);
  /** Show the selection as read-only. */
  readonly isDisabledEdition = input(false);

  protected readonly allPicture = UserModel.DEFAULT_ALL_USERS_AVATAR;
  protected readonly LEAD = ClientModel.LEAD_STATUS;
  protected readonly newClient = injectNewClient();

  readonly #current = linkedSignal(() => this.clients());
  readonly #isReloaded = signal(false);
  /** The ids of clients added from this modal. */
  readonly #added = signal<readonly string[]>([]);
  /** After a failed save, some clients may already have been removed. Then the first choice has to be saved, too. */
  readonly #hasFailed = signal(false);
  readonly #chosenAtFirst = computed(() => {
    const ids = this.selectedIds() ?? [];
    return ids.length || !this.isShowSelectAll() ? ids : selectableIds(this.clients());
  });
  protected readonly list = new SelectionList({
    // Only list inactive clients who are already selected, so that they can be removed.
    all: computed(() => {
      const before = new Set(this.selectedIds());
      return this.#current().filter(
        ({ id, status }) => status !== ClientModel.INACTIVE_STATUS || before.has(id),
      );
    }),
    idOf: ({ id }) => id,
    textOf: ({ shownName }) => shownName,
    chosen: this.#chosenAtFirst,
  });
  /** The clients that "All clients" selects: the search results, or everybody without a search. */
  readonly #scope = computed(() =>
    selectableIds(this.list.text().trim() ? this.list.found() : this.#current()),
  );
  protected readonly isAll = computed(() => {
    const ids = this.#scope();
    return ids.length > 0 && ids.every((id) => this.list.isChosen(id));
  });

  protected readonly reloadIfMissing = refetchIfNotFound(this.list, () => this.#load());

  protected toggleAll(isChosen: boolean): void {
    this.list.toggleAll(this.#scope(), isChosen);
  }

  /** Going back keeps changes or asks about them, like the "Save" button. */
  protected readonly leave = (): unknown => {
    const isTouched = this.#hasFailed() || !this.list.hasExactly(this.#chosenAtFirst());
    return isTouched && !this.isDisabledEdition() ? this.save() : this.#close();
  };

  protected async save(): Promise<void> {
    const selectedIds = this.list.chosenIds.toSorted((a, b) => Number(a) - Number(b));
    const before = this.selectedIds() ?? [];
    const isSame = this.list.hasExactly(before) && !this.#added().length;
    const isChanges = !isSame || this.#hasFailed();
    const store = this.store();
    if (!isChanges || !store) {
      this.#close({ selectedIds, isChanges });
      return;
    }
    if (!isSame) {
      const answer = await this.#alert.ask({
        header: 'Confirm client changes',
        message: 'Do you want to save the client list changes?',
      });
      if (answer === 'no')
        this.#close({ selectedIds: [...this.#added(), ...before], isChanges: this.#hasFailed() });
      if (answer !== 'yes') return;
    }
    const stored = await store(selectedIds);
    if (stored) this.#close({ selectedIds: stored, isChanges: true });
    else this.#hasFailed.set(true);
  }

  protected async addClient(): Promise<void> {
    const id = await this.newClient.add();
    if (!id) return this.reloadIfMissing();
    this.#added.update((added) => [id, ...added]);
    this.list.toggle(id, true);
    this.list.text.set('');
    await this.#loader.during(async () => {
      // Show the new client from the cache first. If reloading fails, the user would think they are missing
      // and add them again.
      await this.#load(false);
      await this.#load();
    });
  }

  protected readonly reload = async (): Promise<void> => {
    await this.#load();
    this.list.text.set('');
  };

  /**
   * Reloads the clients, and adds new ones. Clients that the caller left out stay out, and disabled ones stay
   * disabled.
   */
  async #load(isFresh = true): Promise<void> {
    const before = this.#current();
    const wasAll = this.isShowSelectAll() && selectableIds(before).every((id) => this.list.isChosen(id));
    const shown = [...this.#added(), ...before.map(({ id }) => id)];
    const loaded = await this.#clientService.getAllLike(shown, isFresh);
    const locked = new Map(before.filter(({ disabled }) => disabled).map((client) => [client.id, client]));
    const known = new Set(loaded.map(({ id }) => id));
    this.#current.set([
      ...loaded.map((client) =>
        locked.has(client.id) ? new ClientModel({ ...client, disabled: true }) : client,
      ),
      // Clients of other trainers, which the user can't load.
      ...[...locked.values()].filter(({ id }) => !known.has(id)),
    ]);
    if (wasAll) this.list.toggleAll(selectableIds(this.#current()), true);
    this.#isReloaded.set(true);
  }

  #close(choice: Pick<ClientsSelection, 'selectedIds' | 'isChanges'> = {}): void {
    const clients = this.#isReloaded() && { clients: this.#current() };
    void this.handle.dismiss({ dismissed: true, ...choice, ...clients });
  }
}

/** Leaves out disabled clients, as "All clients" never selects or deselects them. */
const selectableIds = (clients: readonly ClientModel[]): readonly string[] =>
  clients.filter(({ disabled }) => !disabled).map(({ id }) => id);
