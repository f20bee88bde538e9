import { inject } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { MergeService } from '@core/data/merge.service';
import { RefusedRead, payloadOf, rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { type SentForm, WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import type { Typed } from '@core/page/typed';
import { BusinessService } from '@core/people/business.service';
import { TIME_PATTERN, format } from '@core/records/days';
import { markup } from '@core/records/markup';
import { AuthenticationService } from '@core/session/authentication.service';
import { StateService } from '@core/state/state.service';
import type { BookingRestrictions } from '@app/events/booking-restrictions';
import { EventModel, eventWords } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { type BookedClient, removedRows } from '../booked-client-popup/booked-clients';
import { EventBookedClientPopupComponent } from '../booked-client-popup/event-booked-client-popup.component';
import { EventRecurringChangesConfirmation } from '../recurring-changes/event-recurring-changes-confirmation.component';
import type { SeriesChanges } from '../recurring-changes/series-changes';
import { untoldClients } from '../recurring-changes/untold-clients';
import { notifiedClientIds, toldText } from '../details/notified-clients';
import { clientChanges } from './event-clients';
import { type Doubles, doubleFields, doubleText, isMoved } from './double-events';
import type { EventDraft } from './event-draft';
import { clientIdsOf } from './event-form';
import type { EventLists } from './event-lists';
import { type SaveKind, toRequest } from './event-request';

/** One question before a save. It gives what the answer adds to the request, or null to save nothing. */
type Check = (request: ServerRecord) => Promise<ServerRecord | null>;

const GO_ON = {};

/** What the form calls its fields, where their names don't say it. */
const NAMES = {
  description: 'Class name',
  big_description: 'Description',
  durationM: 'Duration',
  cost: 'Price',
  class_rate: 'Price',
  class_max_number: 'Spaces',
  workout_plan: 'Workout notes',
  notes: 'Other notes',
  reconcile_private_notes: 'Private notes',
};

/** Saves the event of the page: the checks run one after the other, then a single request stores it. */
export class EventSaving {
  readonly #alert = inject(AlertService);
  readonly #authentication = inject(AuthenticationService);
  readonly #business = inject(BusinessService);
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #state = inject(StateService);
  readonly #writes = inject(WriteService);
  /** Who waited for a spot when somebody was taken off. */
  #waitingIds: readonly string[] = [];
  /** Who was given a spot before the save, as others wait for it: to them it is a booking, not a change. */
  #joined: readonly string[] = [];
  /** Who of those who were taken off was told, and who could not be; said once the rest is saved too. */
  #told: readonly string[] = [];
  #unreachedClientsNote = '';

  constructor(
    private readonly draft: EventDraft,
    private readonly lists: EventLists,
    private readonly typed: SentForm & Pick<Typed<object>, 'isOpen'>,
  ) {}

  get #words() {
    return eventWords(this.draft.form().is_class);
  }

  /** Resolves to whether the event has been saved. A read that fails ends it, and is told of by the data road. */
  async save(kind: SaveKind): Promise<boolean> {
    const { form, stored } = this.draft;
    const template = await this.#templateRestrictions();
    // The last check may bring news of the event.
    const request = () => toRequest(form(), stored(), kind, template);
    let answers: ServerRecord = {};
    for (const check of this.#checksFor(kind)) {
      const answer = await check({ ...request(), ...answers });
      if (!answer) return false;
      answers = { ...answers, ...answer };
    }
    return this.#send({ ...request(), ...answers, new_clients_ids: this.#joined });
  }

  #checksFor({ id, isSeries }: SaveKind): readonly Check[] {
    // What may be there already would only be in its own way.
    if (!id) return this.typed.isOpen() ? [] : [this.#askDouble];
    if (!isSeries) return [this.#askDouble, this.#askInvoices, this.#cancelRemoved, this.#compareClients];
    // Once before the question about the clients too, or it would speak of some whom the trainer hasn't seen.
    const askClients = [this.#compareClients, this.#askSeries, this.#compareClients];
    return [this.#askDouble, this.#askInvoices, this.#askPrice, ...askClients];
  }

  /** A tapped notification may have led elsewhere: no question about the event comes up there. */
  #read<T>(reply: Observable<Reply>, toPayload: (reply: Reply | null) => T = payloadOf<T>): Promise<T> {
    return this.#loader.duringVisit(async () =>
      toPayload(await lastValueFrom(reply, { defaultValue: null })),
    );
  }

  async #templateRestrictions(): Promise<BookingRestrictions | null> {
    const { is_class, isClassTemplateChanges, class_type_id } = this.draft.form();
    if (!is_class || !isClassTemplateChanges || !class_type_id) return null;
    return this.#read(this.#events.getBookingRestrictions({ class_template_id: class_type_id }));
  }

  /** Of an event that is new, or held at another time or by another trainer: whether the trainer is busy then. */
  readonly #askDouble: Check = async (request) => {
    const { form, stored, isNew } = this.draft;
    if (!isNew() && !isMoved(form(), stored())) return GO_ON;
    const time = format('hh:mm aa', form().time, TIME_PATTERN);
    const found = await this.#read<Doubles>(
      this.#events.getDoubleEvent({ ...doubleFields(request, form().is_class), time }),
    );
    const message = doubleText(found);
    if (!message) return GO_ON;
    const answer = await this.#alert.ask({ header: 'Are you sure', message });
    return answer === 'yes' ? GO_ON : null;
  };

  readonly #askInvoices: Check = async () => {
    const { id = '' } = this.draft.record();
    const { there_invoices } = await this.#read<{ there_invoices?: unknown }>(
      this.#events.getInvoiceExists(id),
    );
    if (!there_invoices) return GO_ON;
    const answer = await this.#alert.ask({
      header: 'Invoice & Receipt Settings',
      message:
        `We detect that you already have generated an invoice related to this ${this.#words.mode}. ` +
        'Would you like to update the existing invoice with the new change(s), or leave the invoice as is?',
      yes: 'Update invoice',
      no: 'Leave invoice as is',
    });
    if (answer === 'closed') return null;
    return answer === 'yes' ? { update_invoices: 1 } : GO_ON;
  };

  readonly #askPrice: Check = async () => {
    const { is_class, class_rate, cost } = this.draft.form();
    const isHidden = this.#business.isLimitedBy(TrainerConstants.CALENDAR_HIDE_BOOKING_PRICES_PERMISSION);
    if (isHidden || (is_class ? class_rate : cost)) return GO_ON;
    const price = `${this.#state.globalState.user().currency_sign ?? ''}0`;
    const answer = await this.#alert.ask({
      header: 'Confirm price',
      message: markup`Your ${this.#words.plural} total price is set to <b>${price}</b>, is this okay?`,
    });
    return answer === 'yes' ? GO_ON : null;
  };

  /** What becomes of the clients of the later events. */
  readonly #askSeries: Check = async (request) => {
    const { clients, class_max_number } = request;
    const { id = '', is_class } = this.draft.record();
    const changes = await this.#readSeries({
      event_id: id,
      clients,
      ...(is_class && { class_max_number }),
    });
    if (!changes?.success) return { not_update_future_clients: false };
    if (Object.keys(changes.action_for_clients ?? {}).length > 0) {
      const inputs = { info: changes, isClass: is_class, eventId: id };
      const result = await this.#modal.openModal(EventRecurringChangesConfirmation, inputs);
      if (!result?.isConfirm) return null;
      const { fullEvents } = result;
      const answer = { ...(fullEvents && { full_events: fullEvents }), not_update_future_clients: true };
      return this.#askUntold(request, changes, answer);
    }
    const leaveClients = { not_update_future_clients: false };
    const [chosen, bookedIds] = [this.draft.form().clientSelected, this.draft.bookedIds()];
    const isUntouched =
      chosen.length === bookedIds.length && chosen.every((client) => bookedIds.includes(client));
    if (isUntouched) return this.#askUntold(request, changes, leaveClients);
    const { mode, plural } = this.#words;
    const answer = await this.#alert.ask({
      header: `Clients update for future ${plural}`,
      message:
        `Do you also want the "Clients" in this ${mode} to replace the client list in the future recurring ` +
        `${plural}?<br/><b>Warning:</b> we recommend not doing this unless you are sure the client list ` +
        `should be the same for all of these future ${plural}`,
      yes: 'Yes, replace clients too',
      no: 'No, leave clients (recommended)',
      isNoRecommended: true,
    });
    if (answer === 'closed') return null;
    // The service means by this name that the later events do get the clients.
    const replaceClients = { not_update_future_clients: true, replace_future_clients: true };
    return this.#askUntold(request, changes, answer === 'yes' ? replaceClients : leaveClients);
  };

  async #askUntold(
    request: ServerRecord,
    changes: SeriesChanges,
    answers: ServerRecord,
  ): Promise<ServerRecord | null> {
    const { form, stored, bookedIds } = this.draft;
    const isElsewhere = form().location_id !== stored().location_id;
    const removed = this.lists.clients
      .rows()
      .filter(({ id }) => bookedIds().includes(id) && !form().clientSelected.includes(id))
      .map(({ id, shownName }) => [id, markup`${shownName}`]);
    const later = changes.later_clients ?? {};
    const isReplaced = Boolean(answers['replace_future_clients']);
    const untold = untoldClients(
      request,
      {
        leaving: { ...(Object.fromEntries(removed) as typeof later), ...(isReplaced && later) },
        later: isReplaced ? {} : later,
      },
      { isMoved: isElsewhere || isMoved(form(), stored()), plural: this.#words.plural },
    );
    if (!untold) return answers;
    const answer = await this.#alert.ask({
      header: 'Notify clients',
      message: `${untold.text}Do you want to notify them?`,
    });
    return answer === 'closed' ? null : { ...answers, ...(answer === 'yes' && untold.told) };
  }

  async #readSeries(fields: ServerRecord): Promise<SeriesChanges | null> {
    try {
      return await this.#read<SeriesChanges>(this.#events.getSerieCheckClients(fields));
    } catch (error) {
      if (error instanceof RefusedRead) return null;
      throw error;
    }
  }

  /**
   * Cancels the bookings of those who were taken off. Who is booked is read anew each time: whose cancellation went through
   * although its reply was lost isn't cancelled and refunded again.
   */
  readonly #cancelRemoved: Check = async (request) => {
    const [chosen, bookedIds] = [this.draft.form().clientSelected, this.draft.bookedIds()];
    const removed = bookedIds.filter((id) => !chosen.includes(id));
    if (removed.length === 0) return GO_ON;
    // What keeps the event from being saved should do so before anybody is cancelled.
    if (!(await this.#compareClients(request))) return null;
    const { id = '' } = this.draft.record();
    const booked = await this.#read<Readonly<Record<string, BookedClient>>>(
      this.#events.getBookedClients(id),
    );
    const ids = removed.filter((client) => booked[client]);
    if (ids.length === 0) return GO_ON;
    const answer = await this.#modal.openModal(
      EventBookedClientPopupComponent,
      {
        message:
          `<p>You have removed the clients listed below from this ${this.#words.mode}, ` +
          'would you also like to send them a cancellation email notification?</p>',
        templates: removedRows(ids, booked, this.lists.clients.rows()),
      },
      'modal-popup',
    );
    if (answer?.confirm === undefined) return null;
    const { confirm, refundClientIds } = answer;
    if (this.draft.record().is_class) {
      const waiting = await this.#read(this.#events.getWaitingList(id), rowsOf<{ readonly id: string }>);
      this.#waitingIds = waiting.map((client) => client.id);
    }
    const added = chosen.filter((client) => !bookedIds.includes(client));
    const cancelled = await this.#writes.runWrite({
      send: () =>
        this.#events.setBookedClients(ids, id, confirm, refundClientIds, {
          newIds: added,
          isInvoiceUpdated: Boolean(request['update_invoices']),
        }),
    });
    if (!cancelled) return null;
    this.#told = confirm ? ids : [];
    this.#unreachedClientsNote = String(cancelled['not_told'] ?? '');
    this.#joined = added;
    this.draft.book(this.draft.bookedIds().filter((client) => !ids.includes(client)));
    return GO_ON;
  };

  /**
   * Somebody may have booked, cancelled, or changed the event since the page was opened: only what was written here goes
   * over that. Who has only moved up to a spot that became free here is no news, as long as there is room for all who were
   * chosen.
   */
  readonly #compareClients: Check = async (request) => {
    const { id = '' } = this.draft.record();
    const event = await this.#loader.duringVisit(() => this.#events.find(id));
    if (!event) return null;
    const { form, record } = this.draft;
    if (event.cancelled && !record().cancelled) {
      record.set(new EventModel({ ...record(), cancelled: true }));
      // Who comes to the later ones hears of their changes.
      const silence = request['editmode'] === 'all' ? '' : ', but nobody is notified of them';
      await this.#alert.info(
        `This ${this.#words.mode} has been canceled. You can still save your changes${silence}.`,
      );
      return null;
    }
    const met = this.draft.meet(event);
    const answer = met.both.length ? await this.#merges.ask(met.both, NAMES) : 'yes';
    if (answer === 'closed') return null;
    if (answer === 'no') form.set(met.theirs);
    const now = clientIdsOf(event);
    const { left, added } = clientChanges(form().clientSelected, this.draft.bookedIds(), now);
    this.draft.follow(event);
    const spots = form().class_max_number;
    this.draft.book(now);
    const isExpected = added.every((client) => this.#waitingIds.includes(client));
    if (left.length === 0 && isExpected && form().class_max_number === spots) return GO_ON;
    const gone = left.length ? 'There are some clients that have left this class.' : '';
    const come = added.length ? 'There are some clients that have been added to this class.' : '';
    const both = 'The client list has been changed from the original class.';
    await this.#alert.info(`${gone && come ? both : gone || come} Please check it before saving changes.`);
    return null;
  };

  async #send(request: ServerRecord): Promise<boolean> {
    const { title, pluralTitle } = this.#words;
    const subject = request['repeat_type'] ? `${pluralTitle} have` : `${title} has`;
    const done = `${subject} been ${request['eid'] ? 'changed' : 'booked'}`;
    const saved = await this.#writes.runWrite({
      send: () => this.#events.save(request),
      adds: request['eid'] ? undefined : this.#words.mode,
      // A change is only stored once more, but its notices would come twice.
      sends: notifiedClientIds(request).length ? 'notice of this change' : undefined,
      form: this.typed,
      rule: ({ new_events }) => Boolean(new_events),
      ok: [done, this.#unreachedClientsNote].filter(Boolean).join('<br/>'),
      told: this.draft.record().cancelled || this.#unreachedClientsNote ? '' : toldText(request, this.#told),
      refused: 'Unable to change event',
    });
    if (!saved) {
      this.lists.doubt();
      return false;
    }
    const id = String(saved['new_ids']);
    const event = (saved['new_events'] as Readonly<Record<string, object>>)[id];
    this.draft.begin(this.draft.form());
    await this.#deduct(id, done);
    if (event) this.draft.record.set(new EventModel(event));
    return true;
  }

  /** The event is saved by then: what comes of this doesn't take it back. */
  async #deduct(id: string, done: string): Promise<void> {
    const { clientSelected, clientsSpecify } = this.draft.form();
    const choices = Object.entries(clientsSpecify).filter(([client]) => clientSelected.includes(client));
    if (choices.length === 0) return;
    const send = () => this.#events.saveSpecifyServiceToDeduct(id, Object.fromEntries(choices));
    const question = {
      header: done,
      message: 'But the package or membership that you chose for it may not have been used.',
      yes: 'Try again',
      no: 'Leave it',
    };
    while (!(await this.#writes.runWrite({ send })))
      if (this.#authentication.hasEnded() || (await this.#alert.ask(question)) !== 'yes') return;
  }
}
