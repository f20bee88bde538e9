import { Injectable, inject } from '@angular/core';
import type { Observable } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import type { Reply } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { toBit } from '@core/records/numbers';
import { EventConstants as Event } from './event.constants';
import { type EventModel, eventWords } from './event.model';
import type { UnreconcileInfo } from './popups/unreconcile-info';

/**
 * Writes that change events, and the questions before those that several pages ask. Each resolves to whether the event was
 * changed; the lists that show it are marked then.
 */
@Injectable({ providedIn: 'root' })
export class EventChanges extends BaseDataService {
  readonly #business = inject(BusinessService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);

  /**
   * Any write that changes events. The lists are read anew also after a failure: a refusal may come of what they don't know
   * yet, and a lost answer may have been a yes.
   */
  readonly change = async ({ send, ...write }: Write): Promise<boolean> => {
    let isSent = false;
    const sending = () => {
      isSent = true;
      return send();
    };
    const done = await this.#writes.runWrite({ ...write, send: sending });
    if (isSent) this.state.markEventsChanged();
    return Boolean(done);
  };

  /** Cancels an event, or brings a cancelled one back. */
  readonly openCancelConfirm = async (event: EventModel, isCancel: boolean): Promise<boolean> => {
    const inputs = {
      event,
      isCancel,
      isInSeries: this.#isInSeries(event),
      send: (cancellation: object) =>
        this.#write(event, isCancel ? 'canceled' : 'uncanceled', () =>
          this.hapiSet(Event.CANCEL_REQUEST, {
            event_id: event.id,
            uncancel: toBit(!isCancel),
            ...cancellation,
          }),
        ),
    };
    const { EventCancelComponent } = await this.#fetch(() => import('./popups/event-cancel.component'));
    return Boolean(await this.#modal.openModal(EventCancelComponent, inputs, 'modal-popup'));
  };

  /** Removes an event, alone or with the later ones of its series. */
  readonly openDeleteConfirm = async (event: EventModel): Promise<boolean> => {
    const id = event.id ?? '';
    const inputs = {
      event,
      isInSeries: this.#isInSeries(event),
      send: (isSeries: boolean) =>
        this.#write(event, 'removed', () =>
          isSeries
            ? this.hapiSet(Event.DELETE_RECURRING_REQUEST, { eid: id })
            : this.hapiDelete(Event.CODE, id),
        ),
    };
    const { EventDeleteComponent } = await this.#fetch(() => import('./popups/event-delete.component'));
    return Boolean(await this.#modal.openModal(EventDeleteComponent, inputs, 'modal-popup'));
  };

  /** Takes a reconciliation back, after showing what that reverses. */
  readonly openUnreconcileConfirm = async (event: EventModel, info: UnreconcileInfo): Promise<boolean> => {
    const send = () =>
      this.#write(
        event,
        'has been unreconciled',
        () => this.hapiSet(Event.UNRECONCILE_REQUEST, { event_id: event.id }),
        'success',
      );
    const inputs = { info, send };
    const { EventUnreconcileComponent } = await this.#fetch(
      () => import('./popups/event-unreconcile.component'),
    );
    return Boolean(await this.#modal.openModal(EventUnreconcileComponent, inputs, 'modal-popup'));
  };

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
