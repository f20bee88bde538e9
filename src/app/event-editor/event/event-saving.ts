import { inject } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { MergeService } from '@core/data/merge.service';
import { RefusedRead, payloadOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { type SentForm, WriteService } from '@core/data/write.service';
import { AlertService, type Answer } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import type { EditedForm } from '@core/page/edited-form';
import { BusinessService } from '@core/people/business.service';
import { hasMail } from '@core/people/reach';
import { TIME_PATTERN, format } from '@core/records/days';
import { markup } from '@core/records/markup';
import { isSameChoice } from '@core/records/merge-choice';
import { StateService } from '@core/state/state.service';
import type { BookingRestrictions } from '@app/events/booking-restrictions';
import { type Clashes, clashQuestion, newClashQuestion } from '@app/events/clash-question';
import { EventModel, eventWords } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import { NOBODY, NO_NOTICES, type Removal, RemovedClients } from '@app/events/removed-clients.service';
import { EventRecurringChangesConfirmation } from '../recurring-changes/event-recurring-changes-confirmation.component';
import type { SeriesChanges } from '../recurring-changes/series-changes';
import { affectedLater, unnotifiedClients } from '../recurring-changes/unnotified-clients';
import { isMovedForClients, isUpcoming, notifiedClientIds, notifiedText } from '../details/notified-clients';
import { mayClash } from './double-events';
import { EventCredits } from './event-credits';
import type { EventDraft } from './event-draft';
import { clientIdsOf } from './event-form';
import type { EventLists } from './event-lists';
import { type SaveKind, toRequest } from './event-request';

/** Fields to add to the request, and the removed clients to cancel before it is sent. */
interface Answers extends ServerRecord {
  readonly removal?: Removal;
}

/**
 * A question before saving. `request` includes the answers so far. Resolves to further answers, {} if there are none, or
 * null to stop.
 */
type Question = (request: Answers) => Promise<Answers | null>;

/** Labels of the form's fields, for questions about conflicting changes. */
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
  class_enable_booking: 'Online booking',
  restrict_booking_opts: 'Online booking restrictions',
  repeat_type: 'Schedule',
  repeat_end: 'End date',
  notify_clients: 'Send email now',
  notify_clients_sms: 'Send SMS now',
};

/** Despite its name, the service changes the clients of later events if this is true. */
const CHANGE_LATER_CLIENTS = { not_update_future_clients: true };
const LEAVE_LATER_CLIENTS = { not_update_future_clients: false };

/**
 * Saves an event. First come all questions, and the user can still go back at each of them. Only then is anything changed:
 * removed clients are cancelled, then the event is saved, and last the credits are used.
 */
export class EventSaving {
  readonly #alert = inject(AlertService);
  readonly #business = inject(BusinessService);
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #removing = inject(RemovedClients);
  readonly #state = inject(StateService);
  readonly #writes = inject(WriteService);
  /** Kept if the save fails: which removed clients were notified. This is shown once the event is saved. */
  #notices = NO_NOTICES;
  readonly #credits: EventCredits;
  /** Kept if the save fails: the last question whether to notify clients, and its answer. */
  #answered: { readonly message: string; readonly answer: Answer } | null = null;

  constructor(
    private readonly draft: EventDraft,
    private readonly lists: EventLists,
    private readonly edited: SentForm & Pick<EditedForm<object>, 'isUnconfirmed'>,
  ) {
    this.#credits = new EventCredits(draft, lists, (reply) => this.#read(reply));
  }

  get #words() {
    return eventWords(this.draft.form().is_class);
  }

  /** Resolves to whether the event was saved. Throws if a question can't load its data. The error is then shown globally. */
  async save(kind: SaveKind): Promise<boolean> {
    const { form, stored, record, bookedIds } = this.draft;
    // Clients are only ticked for a text message once they have loaded.
    if (form().notify_clients_sms) await this.lists.clientsToName();
    const template = await this.#templateRestrictions();
    // Created again for each question, as its answer may update the form.
    const request = () =>
      toRequest(form(), { ...stored(), clientSelected: this.draft.clientsSeen() }, kind, template);
    let answers: Answers = {};
    for (const question of this.#questionsFor(kind)) {
      const answer = await question({ ...request(), ...answers });
      if (!answer) return false;
      answers = { ...answers, ...answer };
    }

    const { removal = NOBODY, ...fields } = answers;
    const isInvoiceUpdated = Boolean(fields['update_invoices']);
    this.#notices = await this.#removing.cancel(record(), removal, isInvoiceUpdated, this.#notices);
    if (!this.#notices.isDone) return false;
    if (removal.ids.length) this.draft.syncBooked(bookedIds().filter((id) => !removal.ids.includes(id)));
    return this.#send({ ...request(), ...fields });
  }

  #questionsFor({ id, isSeries }: SaveKind): readonly Question[] {
    // After a lost reply the event may already exist. It would then clash with itself.
    if (!id) return this.edited.isUnconfirmed() ? [this.#askCredits] : [this.#askClash, this.#askCredits];
    // Merge before asking about the clients too. Otherwise the question may include clients the trainer hasn't seen.
    const askClients = isSeries
      ? [this.#askPrice, this.#mergeChanges, this.#askSeries, this.#mergeChanges]
      : [this.#mergeChanges, this.#askRemoved, this.#askMoved];
    const { form, stored } = this.draft;
    // Others may have moved the event since the form was opened.
    const first = mayClash(form(), stored()) ? [this.#mergeChanges] : [];
    return [...first, this.#askClash, this.#askInvoices, ...askClients, this.#askCredits];
  }

  /** Stops if the user has left the page, e.g. by a tapped notification, so that no questions appear elsewhere. */
  async #read<T>(reply: Observable<Reply>): Promise<T> {
    try {
      return await this.#loader.duringVisit(async () => payloadOf<T>(await lastValueFrom(reply)));
    } catch (error) {
      // The event can't be saved like this, e.g. because its location was deleted.
      if (error instanceof RefusedRead) this.lists.refresh();
      throw error;
    }
  }

  async #templateRestrictions(): Promise<BookingRestrictions | null> {
    const { is_class, isClassTemplateChanges, class_type_id } = this.draft.form();
    if (!is_class || !isClassTemplateChanges || !class_type_id) return null;
    return this.#read(this.#events.getBookingRestrictions({ class_template_id: class_type_id }));
  }

  /** Asks for confirmation if the trainer or a client isn't free at that time. */
  readonly #askClash: Question = async (request) => {
    const { form, stored, isNew } = this.draft;
    if (!isNew() && !mayClash(form(), stored())) return { clashes_seen: 0 };
    const time = format('hh:mm aa', form().time, TIME_PATTERN);
    const clashes = await this.#read<Clashes>(this.#events.getDoubleEvent({ ...request, time }));
    const question = clashQuestion(clashes);
    if (question && (await this.#alert.ask(question)) !== 'yes') return null;
    return { clashes_seen: clashes };
  };

  readonly #askInvoices: Question = async () => {
    const { id = '' } = this.draft.record();
    const { there_invoices } = await this.#read<{ there_invoices?: unknown }>(
      this.#events.getInvoiceExists(id),
    );
    if (!there_invoices) return {};
    const answer = await this.#alert.ask({
      header: 'Invoice & Receipt Settings',
      message:
        `We detect that you already have generated an invoice related to this ${this.#words.mode}. ` +
        'Would you like to update the existing invoice with the new change(s), or leave the invoice as is?',
      yes: 'Update invoice',
      no: 'Leave invoice as is',
    });
    if (answer === 'closed') return null;
    return answer === 'yes' ? { update_invoices: 1 } : {};
  };

  readonly #askPrice: Question = async () => {
    const { is_class, class_rate, cost } = this.draft.form();
    const isHidden = this.#business.isLimitedBy(TrainerConstants.CALENDAR_HIDE_BOOKING_PRICES_PERMISSION);
    if (isHidden || (is_class ? class_rate : cost)) return {};
    const price = `${this.#state.globalState.user().currency_sign ?? ''}0`;
    const answer = await this.#alert.ask({
      header: 'Confirm price',
      message: markup`Your ${this.#words.plural} total price is set to <b>${price}</b>, is this okay?`,
    });
    return answer === 'yes' ? {} : null;
  };

  /** Asks what to do with the clients of later events, and whether to notify those affected. */
  readonly #askSeries: Question = async (request) => {
    const changes = await this.#readSeries({ ...request, event_id: this.draft.record().id });
    const answers = await this.#askLaterClients(changes);
    if (!answers) return null;
    const unnotified = await this.#findUnnotified({ ...request, ...answers }, changes);
    const notices = unnotified ? await this.#askToNotify(unnotified) : {};
    return notices && { ...answers, ...notices };
  };

  async #askLaterClients(changes: SeriesChanges): Promise<ServerRecord | null> {
    if (!changes.success) return LEAVE_LATER_CLIENTS;
    if (Object.keys(changes.action_for_clients ?? {}).length > 0) {
      const { id: eventId = '', is_class: isClass } = this.draft.record();
      const inputs = { info: changes, isClass, eventId };
      const result = await this.#modal.openModal(EventRecurringChangesConfirmation, inputs);
      if (!result?.isConfirm) return null;
      const { fullEvents } = result;
      return { ...CHANGE_LATER_CLIENTS, ...(fullEvents && { full_events: fullEvents }) };
    }
    const isUntouched = isSameChoice(this.draft.form().clientSelected, this.draft.bookedIds());
    if (isUntouched && !changes.is_only_one_with_clients) return LEAVE_LATER_CLIENTS;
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
    return answer === 'yes' ? { ...CHANGE_LATER_CLIENTS, replace_future_clients: true } : LEAVE_LATER_CLIENTS;
  }

  /** Asks whether to notify the clients of a single event if it moves. */
  readonly #askMoved: Question = async (request) => {
    const unnotified = await this.#findUnnotified(request);
    if (!unnotified) return {};
    const notices = await this.#askToNotify(unnotified);
    if (!notices || !(await this.#mergeChanges(request))) return null;
    return notices;
  };

  async #findUnnotified(request: Answers, changes: SeriesChanges = {}) {
    const { form, stored, record, bookedIds } = this.draft;
    const isMoved = isMovedForClients(form(), stored());
    const isExpected = isUpcoming(request) && !record().cancelled;
    const ids = isMoved && isExpected ? bookedIds().filter((id) => !request.removal?.ids.includes(id)) : [];
    const clients = ids.length ? await this.lists.clientsToName() : [];
    const booked = clients.filter(({ id }) => ids.includes(id));
    const names = Object.fromEntries(booked.map(({ id, shownName }) => [id, markup`${shownName}`]));
    // Include clients without an email address, as the service then says that they couldn't be notified.
    const here = booked.some(hasMail) ? names : {};
    const isReplaced = Boolean(request['replace_future_clients']);
    return unnotifiedClients(
      request,
      { booked: bookedIds(), here, ...affectedLater(changes, isReplaced) },
      { isMoved, ...this.#words },
    );
  }

  /** Doesn't repeat the question if the save was refused and the user tries again. */
  async #askToNotify({ text, fields }: { text: string; fields: ServerRecord }): Promise<ServerRecord | null> {
    const message = `${text}Do you want to notify them?`;
    if (message !== this.#answered?.message) {
      const answer = await this.#alert.ask({ header: 'Notify clients', message });
      if (answer === 'closed') return null;
      this.#answered = { message, answer };
    }
    return this.#answered.answer === 'yes' ? fields : {};
  }

  async #readSeries(fields: ServerRecord): Promise<SeriesChanges> {
    try {
      return await this.#read<SeriesChanges>(this.#events.getSerieCheckClients(fields));
    } catch (error) {
      if (error instanceof RefusedRead) return {};
      throw error;
    }
  }

  readonly #askRemoved: Question = async (request) => {
    const [chosen, bookedIds] = [this.draft.form().clientSelected, this.draft.bookedIds()];
    const removed = bookedIds.filter((id) => !chosen.includes(id));
    const removal = await this.#removing.ask(this.draft.record(), removed);
    if (!removal) return null;
    if (!removal.ids.length) return {};
    return (await this.#mergeChanges(request)) && { removal };
  };

  /**
   * Merges changes that others have made since the page was opened, or while a question was. Stops if they have cancelled
   * the event or changed its clients, so that the user can check the form first.
   */
  readonly #mergeChanges: Question = async (request) => {
    const { id = '' } = this.draft.record();
    const event = await this.#loader.duringVisit(() => this.#events.find(id));
    if (!event) return null;
    const { form, record } = this.draft;
    if (event.cancelled && !record().cancelled) {
      record.set(new EventModel({ ...record(), cancelled: true }));
      // With the later events, their clients are still notified.
      const note = request['editmode'] === 'all' ? '' : ', but nobody will be notified';
      await this.#alert.info(
        `This ${this.#words.mode} has been cancelled. You can still save your changes${note}.`,
      );
      return null;
    }
    const merged = this.draft.mergeWith(event);
    const answer = merged.conflicts.length ? await this.#merges.ask(merged.conflicts, NAMES) : 'yes';
    if (answer === 'closed') return null;
    if (answer === 'no') form.set(merged.theirs);
    this.draft.sync(event);
    const before = form().clientSelected;
    this.draft.syncBooked(clientIdsOf(event));
    const change = clientsChange(before, form().clientSelected);
    if (!change) return {};
    await this.#alert.info(`${change} Please check it before saving changes.`);
    return null;
  };

  readonly #askCredits: Question = async () => ((await this.#credits.choose()) ? {} : null);

  async #send(request: ServerRecord): Promise<boolean> {
    const { title, pluralTitle } = this.#words;
    const subject = request['repeat_type'] ? `${pluralTitle} have` : `${title} has`;
    const done = `${subject} been ${request['eid'] ? 'changed' : 'booked'}`;
    const wasUnconfirmed = this.edited.isUnconfirmed();
    // The form can still be changed by keyboard during the save.
    const credits = this.draft.form().clientsSpecify;
    const saved = await this.#writes.runWrite({
      send: (answers) => this.#events.save({ ...request, ...answers }),
      questionIn: newClashQuestion,
      adds: request['eid'] ? undefined : this.#words.mode,
      // Saving a change twice does no harm, but clients would be notified twice.
      sends: notifiedClientIds(request).length ? 'notification about this change' : undefined,
      form: this.edited,
      rule: ({ new_events }) => Boolean(new_events),
      ok: [done, this.#notices.unreachedClientsNote].filter(Boolean).join('<br/>'),
      notifiedText: this.#noticeText(request),
      refused: 'Unable to change event',
    });
    if (!saved) {
      // If the user has just decided not to send a notification again, they can now save without it.
      if (wasUnconfirmed) this.#answered = null;
      this.lists.refresh();
      return false;
    }
    this.#notices = NO_NOTICES;
    const id = String(saved['new_ids']);
    const event = (saved['new_events'] as Readonly<Record<string, object>>)[id];
    this.draft.begin(this.draft.form());
    await this.#credits.useOrReturn(id, credits, done);
    if (event) this.draft.record.set(new EventModel(event));
    return true;
  }

  /** Says how many clients were notified of the save, or "" if there is nothing to add. */
  #noticeText(request: ServerRecord): string {
    const { notifiedIds, unreachedClientsNote } = this.#notices;
    const { cancelled, in_waiting_list_count } = this.draft.record();
    if (cancelled || unreachedClientsNote) return '';
    const isNobodyKnown = !notifiedIds.length && !notifiedClientIds(request).length;
    // If the reply to an earlier attempt was lost, clients may have been notified then.
    if (isNobodyKnown && this.edited.isUnconfirmed()) return '';
    return notifiedText(request, notifiedIds, in_waiting_list_count > 0);
  }
}

/** Says how the selected clients have changed, or "". */
function clientsChange(before: readonly string[], now: readonly string[]): string {
  const haveLeft = before.some((id) => !now.includes(id));
  const haveJoined = now.some((id) => !before.includes(id));
  if (haveLeft && haveJoined) return 'The client list has been changed from the original class.';
  if (haveLeft) return 'There are some clients that have left this class.';
  return haveJoined ? 'There are some clients that have been added to this class.' : '';
}
