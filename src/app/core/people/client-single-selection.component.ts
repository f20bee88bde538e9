import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { markup } from '@core/records/markup';
import { UserModel } from '@core/session/user.model';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';
import { ClientAvatarComponent } from './client-avatar.component';
import { ClientModel } from './client.model';
import { ClientService } from './client.service';
import { refetchIfNotFound } from './missing-client';
import { injectNewClient } from './new-client';

addIcons({ checkmarkOutline });

export interface ClientSelection {
  readonly dismissed: true;
  /** Null for "All clients", or if the user decided against the waiting list. */
  readonly selectedId: string | null;
  readonly client?: ClientModel;
  /** The updated list if it was reloaded here. The caller should use it from now on. */
  readonly clients?: readonly ClientModel[];
}

/** A modal for selecting one client. */
@Component({
  selector: 'app-client-single-selection-component',
  imports: [PlainDirective, ClientAvatarComponent, IonIcon, SaveFooterComponent, SelectionFrameComponent],
  templateUrl: './client-single-selection.component.html',
  styleUrl: './selection.css',
})
export class ClientSingleSelectionComponent {
  readonly handle = injectModal<ClientSelection>();
  readonly #alert = inject(AlertService);
  readonly #clientService = inject(ClientService);
  readonly #loader = inject(LoaderService);

  readonly clients = input<readonly ClientModel[]>([]);
  /** The family members of each master account, by its id. Their names are shown and searched too. */
  readonly families = input<ReadonlyMap<string, string>>(new Map());
  readonly selectedId = input<string | null>();
  /** Close the modal when a client is tapped. */
  readonly isDismissAfterSelect = input(false);
  /** Return the client's record as well. */
  readonly isReturnClient = input(false);
  readonly isShowSelectAll = input(false);
  readonly isWaitingList = input(false);
  /** Ask for confirmation before adding a different client to the waiting list. */
  readonly isConfirmHasChanges = input(false);
  /** "Class" or "Session". */
  readonly eventModeUC = input('');
  readonly disableClose = input(false);

  protected readonly allPicture = UserModel.DEFAULT_ALL_USERS_AVATAR;
  protected readonly LEAD = ClientModel.LEAD_STATUS;
  protected readonly newClient = injectNewClient();

  readonly #isReloaded = signal(false);
  readonly #current = linkedSignal(() => this.clients());
  protected readonly selected = linkedSignal(() => this.selectedId() || null);
  protected readonly list = new SelectionList({
    all: this.#current,
    idOf: ({ id }) => id,
    textOf: ({ id, shownName }) => [shownName, this.families().get(id)].join(' '),
    chosen: computed(() => [this.selectedId() ?? '']),
  });

  protected readonly reloadIfMissing = refetchIfNotFound(this.list, () => this.#load());

  protected select(id: string | null): void {
    this.selected.set(id);
    this.list.choose(id ? [id] : []);
    if (this.isDismissAfterSelect()) this.#close(id);
  }

  protected readonly addToWaitingList = async (): Promise<void> => {
    const id = this.selected();
    if (!this.isConfirmHasChanges() || id === this.selectedId()) return this.#close(id);
    const name = this.#find(id)?.shownName ?? 'this client';
    const answer = await this.#alert.ask({
      header: `Add Client to the ${this.eventModeUC()}`,
      message: markup`If you join ${name} to this waiting list and a spot becomes available,
                they will be immediately booked in. Do you still wish to join ${name} to the waiting list?`,
    });
    if (answer !== 'closed') this.#close(answer === 'yes' ? id : null);
  };

  protected async addClient(): Promise<void> {
    const id = await this.newClient.add();
    if (!id) return this.reloadIfMissing();
    this.selected.set(id);
    this.list.choose([id]);
    this.list.text.set('');
    await this.#loader.during(async () => {
      // Show the new client from the cache first. If reloading fails, the user would think they are missing
      // and add them again.
      const shown = [...this.#current().map((client) => client.id), id];
      await this.#load(shown, false);
      await this.#load(shown);
    });
  }

  protected readonly reload = async (): Promise<void> => {
    await this.#load();
    this.list.text.set('');
  };

  /** Reloads the clients, and adds new ones. Clients that the caller left out stay out. */
  async #load(shown = this.#current().map(({ id }) => id), isFresh = true): Promise<void> {
    this.#current.set(await this.#clientService.getAllLike(shown, isFresh));
    this.#isReloaded.set(true);
  }

  #find(id: string | null): ClientModel | undefined {
    return this.#current().find((client) => client.id === id);
  }

  #close(selectedId: string | null): void {
    void this.handle.dismiss({
      dismissed: true,
      selectedId,
      ...(this.isReturnClient() && selectedId && { client: this.#find(selectedId) }),
      ...(this.#isReloaded() && { clients: this.#current() }),
    });
  }
}
