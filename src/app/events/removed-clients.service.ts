import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientModel } from '@core/people/client.model';
import { markup } from '@core/records/markup';
import { isTrue } from '@core/records/numbers';
import { type BookedClient, removedRows } from './booked-client-popup/booked-clients';
import { type EventModel, eventWords } from './event.model';
import { EventService } from './event.service';

const fetchPopup = () => import('./booked-client-popup/event-booked-client-popup.component');

/** The removed clients whose bookings are to be cancelled, and how. */
export interface Removal {
  readonly ids: readonly string[];
  readonly refundClientIds: readonly string[];
  readonly isNotified: boolean;
}

export const NOBODY: Removal = { ids: [], refundClientIds: [], isNotified: false };

/** The removed clients who were notified, including at earlier attempts to save the event. */
export interface CancelNotices {
  /** Whether the latest request succeeded. */
  readonly isDone: boolean;
  readonly notifiedIds: readonly string[];
  /** Says which clients couldn't be notified, or "". */
  readonly unreachedClientsNote: string;
}

export const NO_NOTICES: CancelNotices = { isDone: true, notifiedIds: [], unreachedClientsNote: '' };

/** Cancels the bookings of clients whom the user has removed from an event, before the event itself is saved. */
@Injectable({ providedIn: 'root' })
export class RemovedClients {
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  /**
   * Asks which removed clients to refund and whether to notify them. Resolves to null if the user goes back. Loads the
   * current bookings first: if an earlier attempt went through and only its reply was lost, no client is cancelled and
   * refunded twice.
   */
  async ask(event: EventModel, removed: readonly string[]): Promise<Removal | null> {
    if (!removed.length) return NOBODY;
    // The service would refuse the save, but only after the others were cancelled.
    const settled = event.event_clients.find(
      (client) => isTrue(client.is_reconciled) && removed.includes(client.client_id),
    );
    if (settled) {
      const { shownName } = new ClientModel(settled.client_info);
      this.#toast.danger(markup`${shownName} has already been reconciled. Please undo that first.`);
      return null;
    }
    const request = this.#events.getBookedClients(event.id ?? '');
    const [booked, { EventBookedClientPopupComponent }] = await this.#loader.duringVisit(async () => [
      payloadOf<Readonly<Record<string, BookedClient>>>(await lastValueFrom(request)),
      await fetchPopup(),
    ]);
    const ids = removed.filter((client) => booked[client]);
    if (!ids.length) return NOBODY;
    const inputs = {
      message:
        `<p>You have removed the clients listed below from this ${eventWords(event.is_class).mode}, ` +
        'would you also like to send them a cancellation email notification?</p>',
      templates: removedRows(ids, booked, event),
    };
    const answer = await this.#modal.openModal(EventBookedClientPopupComponent, inputs, 'modal-popup');
    if (answer?.confirm === undefined) return null;
    return { ids, refundClientIds: answer.refundClientIds, isNotified: answer.confirm };
  }

  /** `earlier` has the notices of earlier attempts to save the event. */
  async cancel(
    { id = '' }: EventModel,
    { ids, refundClientIds, isNotified }: Removal,
    isInvoiceUpdated: boolean,
    earlier: CancelNotices,
  ): Promise<CancelNotices> {
    if (!ids.length) return { ...earlier, isDone: true };
    const cancelled = await this.#writes.runWrite({
      send: () => this.#events.setBookedClients(ids, id, isNotified, refundClientIds, isInvoiceUpdated),
    });
    const others = earlier.notifiedIds.filter((client) => !ids.includes(client));
    return {
      isDone: cancelled !== null,
      // Also after a failure, as only the reply may have been lost. If not, the user is asked about them again.
      notifiedIds: isNotified ? [...others, ...ids] : others,
      unreachedClientsNote: [earlier.unreachedClientsNote, cancelled?.['not_told']]
        .filter(Boolean)
        .join('<br/>'),
    };
  }
}
