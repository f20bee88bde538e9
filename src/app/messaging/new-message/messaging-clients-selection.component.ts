import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import { familyNames } from '@core/people/client-list';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { refetchIfNotFound } from '@core/people/missing-client';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';

addIcons({ checkmarkOutline });

const STATUS = new Map([
  [ClientModel.LEAD_STATUS, '(active lead)'],
  [ClientModel.INACTIVE_STATUS, '(inactive)'],
]);

/** Selects the recipients of a message. The selection is kept however the modal is closed. */
@Component({
  selector: 'app-messaging-clients-selection',
  imports: [ClientAvatarComponent, IonIcon, PlainDirective, SelectionFrameComponent],
  template: `
    <app-selection-frame
      title="Clients Selection"
      placeholder="Enter search text"
      notice="No clients found"
      picture="assets/img/client_workouts_empty.svg"
      moreText="Loading more clients..."
      [list]="list"
      [back]="onDismiss"
      [refresh]="list.hasFailed() ? reloadIfMissing : reload"
    >
      <button slot="end" type="button" class="bar-button" aria-label="Done" (click)="onDismiss()">
        <ion-icon name="checkmark-outline" />
      </button>
      @if (active().length > 1) {
        <label slot="above" class="row plain">
          <span class="row-body"><span class="row-title">All active clients</span></span>
          <input #all type="checkbox" [checked]="isAll()" (change)="toggleAll(all)" />
        </label>
      }
      @for (client of list.shown(); track client.id) {
        <label class="row">
          <app-client-avatar [client]="client" />
          <span class="row-body">
            <span class="row-title" [plain]="client.shownName"></span>
            @if (status.get(client.status ?? ''); as text) {
              <span class="row-text">{{ text }}</span>
            }
            @if (families().get(client.id); as names) {
              <span class="row-text" [plain]="'Family: ' + names"></span>
            }
          </span>
          <input type="checkbox" [checked]="list.isChosen(client.id)" (change)="list.toggle(client.id)" />
        </label>
      }
    </app-selection-frame>
  `,
})
export class MessagingClientsSelection {
  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly selectedOptions: readonly string[];
    /** The latest list, which may have been reloaded in the modal. */
    readonly clients: readonly ClientModel[];
  }>();
  readonly #clientService = inject(ClientService);
  readonly #loader = inject(LoaderService);

  readonly clients = input<readonly ClientModel[]>([]);
  /** Only clients with this contact detail are shown. */
  readonly contact = input.required<'email' | 'phone1'>();
  readonly selectedIds = input<readonly string[]>([]);

  protected readonly status = STATUS;
  readonly #current = linkedSignal(() => this.clients());
  /** Messages to family members without their own address go to the master account, so it is also found by their names. */
  protected readonly families = computed(() =>
    familyNames(this.#current().filter((client) => !client[this.contact()])),
  );
  readonly #reachable = computed(() => this.#current().filter((client) => client[this.contact()]));
  protected readonly list = new SelectionList({
    all: this.#reachable,
    idOf: ({ id }) => id,
    textOf: ({ id, shownName }) => [shownName, this.families().get(id)].join(' '),
    chosen: this.selectedIds,
  });
  /** The clients that "All active clients" selects: those that match the search. */
  protected readonly active = computed(() =>
    this.list
      .found()
      .filter(({ status }) => status === ClientModel.ACTIVE_STATUS)
      .map(({ id }) => id),
  );
  protected readonly isAll = computed(() => this.active().every((id) => this.list.isChosen(id)));

  protected readonly reload = async (): Promise<void> => {
    const ids = this.#current().map(({ id }) => id);
    this.#current.set(await this.#clientService.getAllLike(ids, true));
  };

  protected readonly reloadIfMissing = refetchIfNotFound(this.list, this.reload);

  /** Reloads the clients first, as "all" includes those who have signed up since. */
  protected async toggleAll(box: HTMLInputElement): Promise<void> {
    const isOn = box.checked;
    try {
      if (isOn) await this.#loader.during(this.reload);
      this.list.toggleAll(this.active(), isOn);
    } catch {
      // The user has already seen an error message.
      box.checked = this.isAll();
    }
  }

  /** Drops clients who have lost their address or number since. They aren't listed, so nobody could deselect them. */
  protected readonly onDismiss = (): unknown => {
    const ids = new Set(this.#reachable().map(({ id }) => id));
    return this.handle.dismiss({
      dismissed: true,
      selectedOptions: this.list.chosenIds.filter((id) => ids.has(id)),
      clients: this.#current(),
    });
  };
}
