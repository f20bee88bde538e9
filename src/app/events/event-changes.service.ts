import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom, of, switchMap } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { outcome } from '@core/data/outcome';
import { payloadOf } from '@core/data/read-reply';
import type { Reply } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { now } from '@core/records/clock';
import { isTrue, toBit } from '@core/records/numbers';
import { newClashQuestion } from './clash-question';
import { EventConstants as Event } from './event.constants';
import { type EventModel, NOBODY_NOTIFIED, eventWords, hasUpcomingClients } from './event.model';
import type { Cancellation } from './popups/event-cancel.component';
import type { Settled } from './popups/settled.component';
import type { UnreconcileInfo } from './popups/unreconcile-info';

/**
 * Requests that change events, with the questions that several pages ask first. Each resolves to whether the
 * event was changed, and marks the event lists as changed.
 */
@Injectable({ providedIn: 'root' })
export class EventChanges extends BaseDataService {
  readonly #business = inject(BusinessService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #price = inject(PricePipe);
  readonly #writes = inject(WriteService);

  /**
   * Sends any request that changes events. Lists reload even if it fails: it may have been refused because
   * they are outdated, or its reply may have been lost.
   */
  readonly change = async ({ send, ...write }: Write): Promise<boolean> => {
    let isSent = false;
    const sending: Write['send'] = (answers) => {
      isSent = true;
      return send(answers);
    };
    const done = await this.#writes.runWrite({ ...write, send: sending });
    if (isSent) this.state.markEventsChanged();
    return Boolean(done);
  };

  /** Cancels or reinstates an event. */
  readonly openCancelConfirm = async (event: EventModel, isCancel: boolean): Promise<boolean> => {
    const inputs = {
      event,
      isCancel,
      isInSeries: this.#isInSeries(event),
      settled: isCancel ? await this.#readSettled(event) : null,
      send: (cancellation: Cancellation, isUndone: boolean) => {
        const request = {
          event_id: event.id,
          uncancel: toBit(!isCancel),
          ...(!isCancel && { clashes_seen: 0 }),
          ...cancellation,
        };
        return this.change({
          send: (answers) =>
            this.#unreconcileFirst(isUndone, event, () =>
              this.hapiSet(Event.CANCEL_REQUEST, { ...request, ...answers }),
            ),
          questionIn: newClashQuestion,
          rule: 'result',
          ok: `${eventWords(event.is_class).title} ${isCancel ? 'canceled' : 'uncanceled'}`,
          notifiedText: notifiedText(event, cancellation),
        });
      },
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
      settled: await this.#readSettled(event),
      send: (isSeries: boolean, isUndone: boolean) =>
        this.change({
          send: () =>
            this.#unreconcileFirst(isUndone, event, () =>
              isSeries
                ? this.hapiSet(Event.DELETE_RECURRING_REQUEST, { eid: id })
                : this.hapiDelete(Event.CODE, id),
            ),
          rule: 'result',
          ok: `${eventWords(event.is_class).title} removed`,
        }),
    };
    const { EventDeleteComponent } = await this.#fetch(() => import('./popups/event-delete.component'));
    return Boolean(await this.#modal.openModal(EventDeleteComponent, inputs, 'modal-popup'));
  };

  /** Undoes reconciling, after showing what that reverses. */
  readonly openUnreconcileConfirm = async (event: EventModel, info: UnreconcileInfo): Promise<boolean> => {
    const send = () =>
      this.change({
        send: () => this.#unreconcile(event),
        rule: 'success',
        ok: `${eventWords(event.is_class).title} has been unreconciled`,
      });
    const inputs = { event, info, send };
    const { EventUnreconcileComponent } = await this.#fetch(
      () => import('./popups/event-unreconcile.component'),
    );
    return Boolean(await this.#modal.openModal(EventUnreconcileComponent, inputs, 'modal-popup'));
  };

  #unreconcile({ id }: EventModel): Observable<Reply> {
    return this.hapiSet(Event.UNRECONCILE_REQUEST, { event_id: id });
  }

  /**
   * Sends the change. If the user wants it, reconciling is undone first, which returns payments and credits.
   */
  #unreconcileFirst(isUndone: boolean, event: EventModel, send: () => Observable<Reply>): Observable<Reply> {
    if (!isUndone) return send();
    return this.#unreconcile(event).pipe(switchMap((reply) => (outcome(reply).done ? send() : of(reply))));
  }

  /** Loads what was settled by reconciling an event, or null if nothing was. */
  async #readSettled(event: EventModel): Promise<Settled | null> {
    const isKnown =
      this.#business.wasReconciled(event) ||
      event.event_clients.some(({ is_reconciled }) => isTrue(is_reconciled));
    if (!isKnown && event.start.getTime() > now()) return null;
    if (!this.#business.isAllowTrainerReconcile(event.trainer_id))
      return isKnown ? { canUndo: false, clients: '' } : null;
    const [{ settledClients }, info] = await this.#loader.duringVisit(() =>
      Promise.all([
        import('./popups/unreconcile-info'),
        lastValueFrom(this.hapiGet(Event.GET_UNRECONCILE_INFO_REQUEST, { event_id: event.id })),
      ]),
    );
    const hidesPrices = this.#business.isLimitedBy(TrainerConstants.CALENDAR_HIDE_BOOKING_PRICES_PERMISSION);
    const price = (amount: number | string | undefined) => this.#price.transform(amount);
    const clients = settledClients(payloadOf<UnreconcileInfo>(info), hidesPrices ? undefined : price);
    return clients ? { canUndo: true, clients } : null;
  }

  /** Loads popups on first use, so that event lists open faster. */
  #fetch<T>(form: () => Promise<T>): Promise<T> {
    return this.#loader.duringVisit(form);
  }

  #isInSeries(event: EventModel): boolean {
    return Boolean(event.id && event.repeat_type) && !this.#business.wasReconciled(event);
  }
}

/** Says whether clients were notified of a cancellation. "" if that isn't known. */
function notifiedText(event: EventModel, { all, notify }: Cancellation): string {
  if (hasUpcomingClients(event)) return notify ? 'Everybody was notified.' : NOBODY_NOTIFIED;
  // Later events of the series may have clients, even if this one has none.
  return all && !notify ? NOBODY_NOTIFIED : '';
}
