import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import type { Reply } from '@core/data/reply';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { ClassBooking } from './booking/class-booking';
import { EventModel, eventWords } from './event.model';
import type { UnreconcileInfo } from './popups/unreconcile-info';

/**
 * The sessions and classes of the business: the requests and the flows of clients are inherited, here are the
 * questions that several pages ask. Each resolves to whether the event was changed; the lists that show it are marked then.
 */
@Injectable({ providedIn: 'root' })
export class EventService extends ClassBooking {
  readonly #business = inject(BusinessService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);

  /** The event as it is by now. Nothing when it has been deleted since, which the user is told unless they know. */
  async find(id: string, isKnown = false): Promise<EventModel | null> {
    const reply = await lastValueFrom(this.getById(id), { defaultValue: null });
    const event = payloadOf<Readonly<Record<string, object | undefined>>>(reply)[id];
    if (event) return new EventModel(event);
    if (!isKnown) this.toast.danger('This event is no longer there');
    this.state.markEventsChanged();
    return null;
  }

  /** Cancels an event, or brings a cancelled one back. */
  async openCancelConfirm(event: EventModel, isCancel: boolean): Promise<boolean> {
    const inputs = {
      event,
      isCancel,
      isInSeries: this.#isInSeries(event),
      send: (cancellation: object) =>
        this.#write(event, isCancel ? 'canceled' : 'uncanceled', () =>
          this.cancel(event.id ?? '', !isCancel, { ...cancellation }),
        ),
    };
    const { EventCancelComponent } = await this.#fetch(() => import('./popups/event-cancel.component'));
    return Boolean(await this.#modal.openModal(EventCancelComponent, inputs, 'modal-popup'));
  }

  /** Removes an event, alone or with the later ones of its series. */
  async openDeleteConfirm(event: EventModel): Promise<boolean> {
    const id = event.id ?? '';
    const inputs = {
      event,
      isInSeries: this.#isInSeries(event),
      send: (isSeries: boolean) =>
        this.#write(event, 'removed', () => (isSeries ? this.deleteRecurring(id) : this.deleteEvent(id))),
    };
    const { EventDeleteComponent } = await this.#fetch(() => import('./popups/event-delete.component'));
    return Boolean(await this.#modal.openModal(EventDeleteComponent, inputs, 'modal-popup'));
  }

  /** Takes a reconciliation back, after showing what that reverses. */
  async openUnreconcileConfirm(event: EventModel, info: UnreconcileInfo): Promise<boolean> {
    const send = () =>
      this.#write(event, 'has been unreconciled', () => this.unreconcile(event.id ?? ''), 'success');
    const inputs = { info, send };
    const { EventUnreconcileComponent } = await this.#fetch(
      () => import('./popups/event-unreconcile.component'),
    );
    return Boolean(await this.#modal.openModal(EventUnreconcileComponent, inputs, 'modal-popup'));
  }

  /** The forms come with their first use: the lists of events, with which most people begin, don't wait for them. */
  #fetch<T>(form: () => Promise<T>): Promise<T> {
    return this.#loader.duringVisit(form);
  }

  #isInSeries(event: EventModel): boolean {
    return Boolean(event.id && event.repeat_type) && !this.#business.wasReconciled(event);
  }

  #write(
    { is_class }: EventModel,
    what: string,
    send: () => Observable<Reply>,
    rule: 'result' | 'success' = 'result',
  ): Promise<boolean> {
    return this.change({ send, rule, ok: `${eventWords(is_class).title} ${what}` });
  }
}
