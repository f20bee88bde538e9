import { Injectable, inject } from '@angular/core';
import type { Choices } from '@core/data/choices';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { TrainerModel } from '@core/people/trainer.model';
import { StateService } from '@core/state/state.service';
import type { EventModel } from './event.model';

/** Loaded on first use, so that event lists open faster. */
const fetchSelection = () => import('@core/people/client-selection/client-selection.component');

/** Adds booked clients of other trainers, who are shown but can't be changed. */
export function withBooked(
  clients: readonly ClientModel[],
  { event_clients }: EventModel,
): readonly ClientModel[] {
  const known = new Set(clients.map(({ id }) => id));
  const others = event_clients.filter(
    ({ client_id, client_info }) => client_info?.disabled && !known.has(client_id),
  );
  return [
    ...clients,
    ...others.map(({ client_info }) => new ClientModel({ ...client_info, disabled: true })),
  ];
}

/** Lets the user choose the clients of an event. */
@Injectable({ providedIn: 'root' })
export class EventClientsChoice {
  readonly #business = inject(BusinessService);
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #state = inject(StateService);

  /** For an event that is still being edited, so nothing is saved. Resolves like `choose`. */
  async pick(
    clients: Choices<ClientModel>,
    selectedIds: readonly string[],
  ): Promise<readonly string[] | undefined> {
    if (!clients.isLoaded()) await this.#loader.during(clients.load);
    if (!clients.isLoaded()) return undefined;
    const { ClientSelectionComponent } = await this.#loader.during(fetchSelection);
    const choice = await this.#modal.openModal(ClientSelectionComponent, {
      clients: clients.rows(),
      selectedIds,
    });
    if (choice?.clients) clients.rows.set(choice.clients);
    return choice?.isChanges ? (choice.selectedIds ?? []) : undefined;
  }

  /** Saves the choice. Resolves to the ids of all booked clients, or undefined if nothing has changed. */
  async choose(
    event: EventModel,
    selectedIds: readonly string[],
    changeSuccessMsg?: string,
  ): Promise<readonly string[] | undefined> {
    const isLimited = this.#business.isLimitedBy(
      TrainerModel.CLIENTS_ACCESS_ASSIGNED_CLIENTS_DATA_PERMISSION,
    );
    const { trainer_id } = this.#state.globalState.user();
    const [{ ClientSelectionComponent }, clients] = await this.#loader.during(() =>
      Promise.all([fetchSelection(), this.#clients.getAll(isLimited, trainer_id, selectedIds)]),
    );
    const choice = await this.#modal.openModal(ClientSelectionComponent, {
      event,
      clients: withBooked(clients, event),
      selectedIds,
      changeSuccessMsg,
      isConfirmHasChanges: true,
      isDisabledEdition: event.disabled_edition,
    });
    if (!choice?.isChanges) return undefined;
    this.#state.markEventsChanged();
    return choice.selectedIds ?? [];
  }
}
