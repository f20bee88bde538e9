import { type WritableSignal, computed, signal } from '@angular/core';
import type { EditedForm } from '@core/page/edited-form';
import { type Fields, fields } from '@core/records/fields';
import { type Merged, merge } from '@core/records/merge';
import { isEqual } from '@core/records/objects';
import { EventModel } from '@app/events/event.model';
import { commonChanges, joinClients } from './event-clients';
import { EMPTY_FORM, type EventForm, clientIdsOf, toForm } from './event-form';

/** `record` is the saved event, without an id if it is new. `form` has the user's changes. */
export interface EditedEvent {
  readonly record: EventModel;
  readonly form: EventForm;
}

export const NO_EVENT: EditedEvent = { record: new EventModel(), form: EMPTY_FORM };

/** Fields that are one value to the user. */
const TOGETHER = [
  ['repeat_type', 'frequency', 'repeatDays', 'repeat_on'],
  ['class_cancellation_policy', 'class_cancellation_policy_type'],
  ['restrict_booking_opts', 'restrict_booking_package_ids', 'restrict_booking_membership_ids'],
] as const;

/**
 * The event being edited: `record` is the saved version, `form` has the user's changes. Use `receive` and
 * `syncBooked` for values that arrive from the service. They don't count as unsaved changes and don't overwrite the
 * user's input.
 */
export class EventDraft {
  readonly record: WritableSignal<EventModel>;
  readonly form: WritableSignal<EventForm>;
  /** A signal for each field of the form: `[(ngModel)]="draft.field.notes"`. */
  readonly field: Fields<EventForm>;
  /** The form without the user's changes, to detect unsaved ones. */
  readonly stored: WritableSignal<EventForm>;

  constructor({ opened, form }: Pick<EditedForm<EditedEvent>, 'opened' | 'form'>) {
    ({ record: this.record, form: this.stored } = fields(opened));
    this.form = fields(form).form;
    this.field = fields(this.form);
  }

  readonly isNew = computed(() => !this.record().id);
  /** Length of the waiting list, updated when the list loads. */
  readonly waitingCount = signal(0);

  /** The clients already booked, as last known. */
  readonly bookedIds = computed(() => (this.isNew() ? [] : this.stored().clientSelected));

  /** Clients whom the user and others have both added, or both removed. */
  readonly #commonChanges = signal<readonly string[]>([]);

  /**
   * The clients without the user's own changes. Those changes also apply to the later events of a series, even if a
   * client has booked or cancelled this one since.
   */
  readonly clientsSeen = computed(() => {
    const [common, { clientSelected }] = [this.#commonChanges(), this.form()];
    return [
      ...this.bookedIds().filter((id) => !common.includes(id)),
      ...common.filter((id) => !clientSelected.includes(id)),
    ];
  });

  /** Starts with this form and no unsaved changes. */
  begin(form: EventForm): void {
    this.#commonChanges.set([]);
    this.stored.set(form);
    this.form.set(form);
  }

  /** Shows the saved event: first the version from the list, then the one just loaded. */
  open(record: EventModel): void {
    this.#setRecord(record);
    this.receive(toForm(record));
  }

  /** Updates the record without changing the form. */
  #setRecord(record: EventModel): void {
    this.record.set(record);
    this.waitingCount.set(record.in_waiting_list_count + record.waiting_failed_count);
  }

  /** Applies changes made by others since the event was loaded, except to its clients: use `syncBooked` for those. */
  sync(record: EventModel): void {
    const changes = this.#changesIn(record);
    this.#setRecord(record);
    this.receive(changes);
  }

  /** Shows the latest version, clients included, if the user hasn't changed anything. Clients to notify stay ticked. */
  renew(record: EventModel): void {
    this.sync(record);
    this.receive({ clientSelected: clientIdsOf(record) });
  }

  /** Merges changes made by others into the form, and returns the conflicting fields too. */
  mergeWith(record: EventModel): Merged<EventForm> {
    const stored = this.stored();
    return merge(stored, this.form(), { ...stored, ...this.#changesIn(record) }, TOGETHER);
  }

  #changesIn(record: EventModel): Partial<EventForm> {
    const [before, now] = [toForm(this.record()), toForm(record)];
    const isChanged = ([name, value]: [string, unknown]) =>
      name !== 'clientSelected' && !isEqual(value, before[name as keyof EventForm]);
    return Object.fromEntries(Object.entries(now).filter(isChanged));
  }

  /** Applies values from the service. `EditedForm` leaves out the fields that the user has changed. */
  receive(values: Partial<EventForm>): void {
    this.stored.update((stored) => ({ ...stored, ...values }));
  }

  /** Adjusts the form automatically. This doesn't count as an unsaved change. */
  adjust(change: (form: EventForm) => EventForm): void {
    // Calculate this first, as `form` follows `stored`.
    const changed = change(this.form());
    this.stored.update(change);
    this.form.set(changed);
  }

  /** Applies the latest bookings. Keeps the user's own changes, and increases the class size if necessary. */
  syncBooked(bookedIds: readonly string[], spots = this.record().class_max_number): void {
    const before = this.bookedIds();
    const common = commonChanges(this.form().clientSelected, before, bookedIds);
    this.#commonChanges.update((earlier) => [...new Set([...earlier, ...common])]);
    this.adjust((form) => joinClients(form, before, bookedIds, spots));
  }
}
