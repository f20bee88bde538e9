import { type WritableSignal, computed, signal } from '@angular/core';
import type { Typed } from '@core/page/typed';
import { type Fields, fields } from '@core/records/fields';
import { type Merged, merge } from '@core/records/merge';
import { isEqual } from '@core/records/objects';
import { EventModel } from '@app/events/event.model';
import { joinClients } from './event-clients';
import { EMPTY_FORM, type EventForm, toForm } from './event-form';

/** `record` is the stored event, without an id if it is new; `form` has the user's changes. */
export interface EventWork {
  readonly record: EventModel;
  readonly form: EventForm;
}

export const NO_EVENT: EventWork = { record: new EventModel(), form: EMPTY_FORM };

/**
 * The event that the page is about: `record` as the service has it, `form` as it is being written. What the service tells
 * later, or stores by itself, comes in by `settle` and `book`: it is no unsaved change, and leaves alone what was written.
 */
export class EventDraft {
  readonly record: WritableSignal<EventModel>;
  readonly form: WritableSignal<EventForm>;
  /** A signal for each field of the form: `[(ngModel)]="draft.field.notes"`. */
  readonly field: Fields<EventForm>;
  /** The form as the service has it, or as a new event begins, against which changes are told. */
  readonly stored: WritableSignal<EventForm>;

  constructor({ opened, form }: Pick<Typed<EventWork>, 'opened' | 'form'>) {
    ({ record: this.record, form: this.stored } = fields(opened));
    this.form = fields(form).form;
    this.field = fields(this.form);
  }

  readonly isNew = computed(() => !this.record().id);
  /** How many wait for a spot; the waiting list sets it once it knows. */
  readonly waitingCount = signal(0);

  /** Whom the service has booked, as far as the page knows. */
  readonly bookedIds = computed(() => (this.isNew() ? [] : this.stored().clientSelected));

  /** Begins with that: a new event, or one as it was when the work on its draft began. */
  begin(form: EventForm): void {
    this.stored.set(form);
    this.form.set(form);
  }

  /** Takes over the event of the service, first as a list knows it, then as it was read. */
  open(record: EventModel): void {
    this.renew(record);
    this.settle(toForm(record));
  }

  /** Takes over the record alone: the form stays as it is. */
  renew(record: EventModel): void {
    this.record.set(record);
    this.waitingCount.set(record.in_waiting_list_count);
  }

  /** Takes over what somebody else has written since the event was read; `book` does so for its clients. */
  follow(record: EventModel): void {
    const news = this.#newsOf(record);
    this.renew(record);
    this.settle(news);
  }

  /** The form with what somebody else has written since, and the fields that were changed here too, to something else. */
  meet(record: EventModel): Merged<EventForm> {
    const stored = this.stored();
    return merge(stored, this.form(), { ...stored, ...this.#newsOf(record) });
  }

  #newsOf(record: EventModel): Partial<EventForm> {
    const [before, now] = [toForm(this.record()), toForm(record)];
    const isNews = ([name, value]: [string, unknown]) =>
      name !== 'clientSelected' && !isEqual(value, before[name as keyof EventForm]);
    return Object.fromEntries(Object.entries(now).filter(isNews));
  }

  /** Takes over fields of the service. Those that have been written meanwhile stay as they are in the form. */
  settle(news: Partial<EventForm>): void {
    const [before, written] = [this.stored(), this.form()];
    const isUntouched = ([name]: [string, unknown]) =>
      isEqual(written[name as keyof EventForm], before[name as keyof EventForm]);
    this.stored.set({ ...before, ...news });
    this.form.set({ ...written, ...Object.fromEntries(Object.entries(news).filter(isUntouched)) });
  }

  /** Draws a conclusion from what the form holds. It is no change of the user's. */
  conclude(change: (form: EventForm) => EventForm): void {
    // Calculated first, as `form` follows `stored`.
    const changed = change(this.form());
    this.stored.update(change);
    this.form.set(changed);
  }

  /** Takes over who is booked by now. Who was chosen or taken off here stays so; a class that is too small grows. */
  book(bookedIds: readonly string[], spots = this.record().class_max_number): void {
    const before = this.bookedIds();
    this.conclude((form) => joinClients(form, before, bookedIds, spots));
  }
}
