import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import type { Choices } from '@core/data/choices';
import { payloadOf } from '@core/data/read-reply';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { BusinessService } from '@core/people/business.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { TrainerModel } from '@core/people/trainer.model';
import { now } from '@core/records/clock';
import { isSameChoice } from '@core/records/merge-choice';
import { isUnlimited } from '@core/records/numbers';
import { StateService } from '@core/state/state.service';
import { type Clashes, clashQuestion, newClashQuestion } from './clash-question';
import { EventChanges } from './event-changes.service';
import { type EventModel, noticeText } from './event.model';
import { EventService } from './event.service';
import { type CancelNotices, NO_NOTICES, RemovedClients } from './removed-clients.service';

/** Loaded on first use, so that event lists open faster. */
const fetchSelection = () => import('@core/people/client-selection/client-selection.component');

/** Adds booked clients of other trainers, who are shown but can't be changed. */
function withBooked(clients: readonly ClientModel[], { event_clients }: EventModel): readonly ClientModel[] {
  const known = new Set(clients.map(({ id }) => id));
  const others = event_clients.filter(
    ({ client_id, client_info }) => client_info?.disabled && !known.has(client_id),
  );
  return [
    ...clients,
    ...others.map(({ client_info }) => new ClientModel({ ...client_info, disabled: true })),
  ];
}

export const areAllIn = (clients: readonly ClientModel[], ids: readonly string[]): boolean =>
  ids.every((id) => clients.some((client) => client.id === id));

/** Lets the user choose the clients of an event. */
@Injectable({ providedIn: 'root' })
export class EventClientsChoice {
  readonly #alert = inject(AlertService);
  readonly #business = inject(BusinessService);
  readonly #changes = inject(EventChanges);
  readonly #clients = inject(ClientService);
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #removing = inject(RemovedClients);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);

  /**
   * The clients who can be chosen for an event, including booked ones whom the user doesn't see elsewhere. The event is
   * read each time, as others may book while the list loads.
   */
  async readClients(
    event: () => EventModel,
    bookedIds: () => readonly string[],
  ): Promise<readonly ClientModel[]> {
    const isLimited = this.#business.isLimitedBy(
      TrainerModel.CLIENTS_ACCESS_ASSIGNED_CLIENTS_DATA_PERMISSION,
    );
    const { trainer_id } = this.#state.globalState.user();
    const read = async () =>
      withBooked(await this.#clients.getAll(isLimited, trainer_id, bookedIds()), event());
    const clients = await read();
    if (areAllIn(clients, bookedIds())) return clients;
    // Clients who have just signed up aren't in the list that is stored on the phone.
    await this.#clients.refreshStorage();
    return read();
  }

  /** For an event that is still being edited. Resolves like `chooseAndSave`. */
  async choose(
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

  /**
   * Saves the choice, and then shows `done`. Resolves to the ids of all booked clients, or undefined if nothing has
   * changed.
   */
  async chooseAndSave(
    event: EventModel,
    selectedIds: readonly string[],
    done = '',
  ): Promise<readonly string[] | undefined> {
    const [{ ClientSelectionComponent }, clients] = await this.#loader.during(() =>
      Promise.all([
        fetchSelection(),
        this.readClients(
          () => event,
          () => selectedIds,
        ),
      ]),
    );
    const choice = await this.#modal.openModal(ClientSelectionComponent, {
      clients,
      selectedIds,
      isDisabledEdition: event.disabled_edition,
      store: this.#storeFor(event.id ?? '', selectedIds, done),
    });
    return choice?.isChanges ? (choice.selectedIds ?? []) : undefined;
  }

  /**
   * Returns the function that saves the choice. It resolves to the ids of all booked clients, or to null if the choice
   * wasn't saved. The user can then try again.
   */
  #storeFor(eventId: string, selectedIds: readonly string[], done: string) {
    let notices = NO_NOTICES;
    /** The clients ticked or unticked at any attempt. An earlier one may have been saved although its reply was lost. */
    const changed = new Set<string>();
    return async (chosen: readonly string[]): Promise<readonly string[] | null> => {
      // Clients may have booked or cancelled in the meantime.
      const event = await this.#loader.during(() => this.#events.find(eventId));
      if (!event) return null;
      const present = event.event_clients.map(({ client_id }) => client_id);
      for (const client of [...selectedIds, ...chosen])
        if (selectedIds.includes(client) !== chosen.includes(client)) changed.add(client);
      const clientIds = [...new Set([...chosen, ...present])].filter((client) =>
        (changed.has(client) ? chosen : present).includes(client),
      );
      if (isSameChoice(clientIds, present) && isSameChoice(present, selectedIds)) return clientIds;
      const asked = await this.#askBefore(event, present, clientIds);
      if (!asked) return null;
      const { removal, clashes } = asked;
      notices = await this.#removing.cancel(event, removal, true, notices);
      if (!notices.isDone) return null;
      const isSaved = await this.#changes.change({
        send: (answers) =>
          this.#events.setClientsEvent(clientIds, eventId, { clashes_seen: clashes, ...answers }),
        questionIn: newClashQuestion,
        rule: 'result',
        ok: done,
        notifiedText: savedNoticeText(event, clientIds, notices, done !== ''),
        refused: MessageConstants.SERVER_ERROR_MESSAGE,
      });
      return isSaved ? clientIds : null;
    };
  }

  /** Asks what has to be known before the clients change. Resolves to null if they can't, or if the user goes back. */
  async #askBefore(event: EventModel, present: readonly string[], clientIds: readonly string[]) {
    const { is_class, class_max_number: limit } = event;
    if (is_class && !isUnlimited(limit) && clientIds.length > limit) {
      this.#toast.danger(
        `Clients count (${clientIds.length}) can't be greater than "Max number" field value (${limit})`,
      );
      return null;
    }
    const removed = present.filter((client) => !clientIds.includes(client));
    const removal = await this.#removing.ask(event, removed);
    if (!removal) return null;
    const clashes = removal.ids.length ? await this.#readClashes(event, present, clientIds) : 0;
    const question = clashQuestion(clashes);
    if (question && (await this.#alert.ask(question)) !== 'yes') return null;
    return { removal, clashes };
  }

  /**
   * Finds out whether added clients have something else at that time. The service asks about them when saving, but that
   * would be too late if others are cancelled first.
   */
  async #readClashes(
    event: EventModel,
    present: readonly string[],
    clients: readonly string[],
  ): Promise<Clashes> {
    if (clients.every((client) => present.includes(client))) return 0;
    const [date, time] = event.date.split(' ');
    const fields = { eid: event.id, trainer_id: event.trainer_id, date, time, duration_mins: event.minutes };
    const request = this.#events.getDoubleEvent({ ...fields, clients, clients_seen: present });
    return this.#loader.duringVisit(async () => payloadOf<Clashes>(await lastValueFrom(request)));
  }
}

/** Says who was notified of a saved choice. With `isTold`, that includes that nobody was. */
function savedNoticeText(
  event: EventModel,
  clientIds: readonly string[],
  { notifiedIds, unreachedClientsNote }: CancelNotices,
  isTold: boolean,
): string {
  const goneIds = notifiedIds.filter((client) => !clientIds.includes(client));
  const isExpected = !event.cancelled && event.start.getTime() > now();
  const wereOthersNotified = event.in_waiting_list_count > 0 || notifiedIds.length > 0;
  return unreachedClientsNote || noticeText(goneIds, isTold && isExpected, wereOthersNotified);
}
