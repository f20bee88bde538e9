/*
 * Edits a copy of a time slot and keeps the opened version beside it, so that saving can merge the
 * user's changes with the latest record. A new slot starts from `date`. An existing one starts
 * with what the calendar knows, and `#read` adds the details. Saving runs from `#save` through
 * `#send` to `#finishSave`, which may ask about an overlap and send again. Saving and deleting
 * both tell the calendar to reload, and emit `done` if they succeed.
 */
import { Component, type OnInit, computed, inject, input, output, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { RepeatTypes } from '@core/constants/repeat-types';
import { leaveWhenGone } from '@core/data/leave-when-gone';
import { MergeService } from '@core/data/merge.service';
import { OneRecord } from '@core/data/one-record';
import { RefusedRead, payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { Guard } from '@core/feedback/guard';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { StorageService } from '@core/session/storage.service';
import { calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import { WeekDaysComponent } from '@core/ui/controls/week-days.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { BlockFrameModel } from '@app/calendar/block-frame.model';
import { CalendarService } from '@app/calendar/calendar.service';
import { TimeslotDeletePopupComponent } from './timeslot-delete-popup.component';
import type { EventLists } from '../event/event-lists';
import type { AvailabilityTab } from '../event/event-page-state';
import * as form from './timeslot-form';

// Registers the icon, so that `ion-icon` finds it by name.
addIcons({ trashOutline });

const UNSAVED = 'Unable to save timeslot';

/** Form to add, edit or delete a time slot. */
@Component({
  selector: 'app-event-availability-component',
  imports: [
    FORM,
    IonContent,
    IonIcon,
    RetryComponent,
    SaveFooterComponent,
    SegmentComponent,
    WeekDaysComponent,
  ],
  templateUrl: './event-availability.component.html',
  styleUrl: './event-availability.component.css',
})
export class EventAvailabilityComponent implements OnInit, AvailabilityTab {
  readonly #alert = inject(AlertService);
  readonly #calendar = inject(CalendarService);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);
  readonly #guard = new Guard();
  /** The bookings that stay if the time slot is removed, alone or with the later ones. */
  readonly #keptBookings = signal({ one: '', all: '' });

  /** The time slot to edit, or undefined for a new one. */
  readonly timeslot = input<Partial<BlockFrameModel>>();
  /** The day of a new time slot: "yyyy-MM-dd". */
  readonly date = input.required<string>();
  readonly lists = input.required<EventLists>();
  /** Emits after the time slot was saved or deleted. */
  readonly done = output();

  readonly #edited = new EditedForm<BlockFrameModel>('time slot', {
    opened: () => {
      const given = this.timeslot();
      const { account_owner_trainer_id, trainer_id } = this.#storage.getUser();
      // Only a slot with an id is taken over from the calendar. Without one, a new slot is made
      // from the day, and other fields of `given` are not used. The trainer is the account owner's
      // if set, otherwise the user's own, or null.
      return given?.id
        ? form.fromCalendar(given)
        : form.newTimeslot(this.date(), account_owner_trainer_id || trainer_id || null);
    },
    // New slots have no id yet, so the day tells them apart.
    recordId: () => this.timeslot()?.id ?? `new/${this.date()}`,
    isReady: (): boolean => this.isKnown(),
    isDiscardable: (): boolean => this.isNew(),
    save: () => this.save(),
  });
  readonly mayLeave = this.#edited.mayLeave;
  protected readonly record = this.#edited.form;
  protected readonly field = fields(this.record);
  protected readonly errors: FieldErrors = new FieldErrors(() => form.formErrors(this.record()));
  /**
   * Loads through `#read`, which also updates the opened version and the texts about bookings.
   */
  protected readonly details = new OneRecord('time slot', () => this.#read());

  protected readonly isNew = computed(() => !this.record().id);
  /** Whether everything has loaded. Until then, saving could overwrite details with empty values. */
  protected readonly isKnown = computed(() => this.isNew() || this.details.isLoaded());
  /**
   * A new slot needs the trainers, from which its default is chosen. An existing one needs its own
   * details.
   */
  protected readonly canSave = computed(() =>
    this.isNew() ? this.lists().trainers.isLoaded() : this.isKnown(),
  );
  readonly isSaving = signal(false);
  readonly head = computed(() => form.timeslotHead(this.record(), this.isKnown()));

  /**
   * The trainers to choose from, with the slot's current one added at the end if missing: for
   * offered A and B and a slot of C, the list is A, B, C. `includes` compares object identity, so
   * both lists must hold the same trainer objects, or the current one would appear twice.
   */
  protected readonly trainers = computed(() => {
    const { trainers, timeslotTrainers } = this.lists();
    const offered = form.sortedByCalendar(timeslotTrainers(), this.#state.of(calendarState).trainerIds());
    // It may still belong to a former trainer.
    const current = trainers.rows().find(({ id }) => id === this.record().slot_trainer_id);
    return !current || offered.includes(current) ? offered : [...offered, current];
  });
  /**
   * The chosen trainer, or for a new slot a default that depends on the trainers shown in the
   * calendar. The default isn't written to the record; `#send` adds it. An existing slot without a
   * trainer gets null, so that saving doesn't silently assign one.
   */
  protected readonly trainerId = computed(() => {
    const { slot_trainer_id, trainer_id } = this.record();
    if (slot_trainer_id || !this.isNew()) return slot_trainer_id ?? null;
    const shownIds = this.#state.of(calendarState).trainerIds();
    return form.defaultTrainerId(this.lists().timeslotTrainers(), shownIds, trainer_id);
  });

  protected readonly available = BlockFrameModel.AVAIL_TYPE;
  protected readonly types = [
    { key: BlockFrameModel.BLOCKED_TYPE, title: 'Unavailable' },
    { key: BlockFrameModel.AVAIL_TYPE, title: 'Available' },
  ];
  protected readonly frequencyTypes = form.FREQUENCY_TYPES;
  protected readonly periods = RepeatTypes.REPEAT_TITLES;
  /**
   * A template can only reach members of its component, hence these fields for plain functions.
   */
  protected readonly needsOf = form.needsOf;
  protected readonly chosenDays = form.chosenDays;
  protected readonly withWholeDay = form.withWholeDay;
  protected readonly withRecurring = form.withRecurring;
  protected readonly withFrequency = form.withFrequency;

  constructor() {
    leaveWhenGone(
      () => [this.details],
      () => this.done.emit(),
    );
  }

  ngOnInit(): void {
    // Can't move to the constructor: inputs aren't set there yet, so `timeslot` would be undefined
    // and nothing would load.
    if (this.timeslot()?.id) void this.#loader.during(() => this.details.load());
  }

  async #read(): Promise<BlockFrameModel> {
    const record = await this.#readDetails(this.record());
    // `#send` compares the typed values with this version. With the calendar's one, details that
    // were only just loaded would look like changes by the user.
    this.#edited.opened.set(record);
    return record;
  }

  /**
   * Adds the server's details to `known` and returns the result, without touching the form. It
   * serves both the first load and the read before a save, and each time renews the texts about
   * bookings.
   */
  async #readDetails(known: BlockFrameModel): Promise<BlockFrameModel> {
    const request = { mode: 'get_details', block_id: known.id };
    const reply = await lastValueFrom(this.#calendar.setTimeSlot(request));
    const { result } = payloadOf<{ readonly result?: form.TimeslotDetails }>(reply);
    // A reply without a result counts as a failed read, so `details` doesn't pass for loaded.
    if (!result) throw new RefusedRead();
    this.#keptBookings.set({
      one: form.keptBookingsText(result.cross_events),
      all: form.keptBookingsText(result.all_cross_events),
    });
    return form.withDetails(known, result);
  }

  /** The latest version. Only the calendar request returns the trainer. */
  async #readLatest(): Promise<BlockFrameModel> {
    const known = this.#edited.opened();
    // The requests run at the same time, and if either fails, the whole read fails. The calendar
    // is asked for the month of the opened version, from its first day.
    const [latest, month] = await Promise.all([
      this.#readDetails(known),
      lastValueFrom(this.#calendar.getBlockedFrames(`${known.date.slice(0, 7)}-01`)),
    ]);
    const { avail = [], blocked = [] } = payloadOf<form.Month>(month);
    const found = [...avail, ...blocked].find(({ id }) => id === known.id);
    // A slot that isn't found, e.g. because it was moved to another month, keeps the record built
    // from the details.
    return found ? { ...latest, slot_trainer_id: found.trainer_id } : latest;
  }

  protected change<T>(by: (record: BlockFrameModel, value: T) => BlockFrameModel, value: T): void {
    // `by` gets the current record and returns the one to store, so a change can affect several
    // fields at once.
    this.record.update((record) => by(record, value));
  }

  protected setDays(days: readonly string[]): void {
    // Replaces the earlier choice. ["mon", "tue"] becomes { mon: true, tue: true }; other days are
    // left out, not set to false.
    this.field.repeat_days.set(Object.fromEntries(days.map((day) => [day, true])));
  }

  readonly save = () => this.#save(false);
  protected readonly saveSeries = () => this.#save(true);

  /** Ignores further taps on either button while saving. */
  async #save(isSeries: boolean): Promise<void> {
    await this.#guard.run(async () => {
      // Invalid input ends here, before the saving state is shown or the calendar is told to
      // reload.
      if (!this.errors.check()) return;
      this.isSaving.set(true);
      // `finally` also runs if sending throws. Otherwise the form would stay in its saving state.
      const isSaved = await this.#send(isSeries).finally(() => {
        this.isSaving.set(false);
        this.#markChanged();
      });
      if (isSaved) this.done.emit();
    });
  }

  async #send(isSeries: boolean): Promise<boolean> {
    // The opened, typed and latest versions all go through the same conversion. Otherwise the
    // merge would take differences in format for changes.
    const toRequest = (slot: BlockFrameModel) => form.toRequest(slot, isSeries);
    // The typed version includes the default trainer, which the record itself doesn't have. For a
    // new slot `read` is false, as there is no stored version to merge with.
    const saved = await this.#merges.save({
      opened: toRequest(this.#edited.opened()),
      typed: toRequest({ ...this.record(), slot_trainer_id: this.trainerId() }),
      read: !this.isNew() && (async () => toRequest(await this.#readLatest())),
      send: (slot) => this.#calendar.setTimeSlot(slot),
      together: form.TOGETHER,
      names: form.NAMES,
      refused: UNSAVED,
    });
    // Passes on the record as it was sent, after merging, because `#finishSave` may have to send
    // it once more.
    return saved !== null && this.#finishSave(saved.payload, saved.record);
  }

  /** Resolves to whether the time slot was saved. If it overlaps others, asks first and sends it again. */
  async #finishSave(saved: ServerRecord | null, sent: ServerRecord): Promise<boolean> {
    if (!saved) return false;
    // Without a `result` there is no error either, so the slot counts as saved.
    const result = (saved['result'] ?? {}) as form.Overlap;
    if (!result.error) {
      // Ends the editing before `done` is emitted, so the saved values no longer count as unsaved
      // changes.
      this.#edited.end();
      // `filter` drops a missing note, so that no line break is left at the end.
      this.#toast.info(['Timeslot is saved', result.kept_note].filter(Boolean).join('<br/>'));
      return true;
    }
    const message = form.overlapQuestion(result, sent['type'] === BlockFrameModel.AVAIL_TYPE);
    // Without a question, the user can't override the error, so it is only shown.
    if (!message) {
      this.#toast.danger(result.error);
      return false;
    }
    // Any answer but "yes" leaves the slot unsaved and the form open.
    if ((await this.#alert.ask({ message })) !== 'yes') return false;
    // A copy of the merged record, so changes taken over from the server are kept in the second
    // request.
    const forced = { ...sent, force_add: 1 };
    const send = () => this.#calendar.setTimeSlot(forced);
    // The second reply is handled like the first, so a further error is shown or asked about too.
    return this.#finishSave(await this.#writes.runWrite({ send, refused: UNSAVED }), forced);
  }

  /**
   * Deletes the slot after one confirmation: the popup for a recurring slot, a plain question for
   * a single one.
   */
  protected async remove(): Promise<void> {
    const { id, is_recurring, type } = this.record();
    const isAvailable = type === BlockFrameModel.AVAIL_TYPE;
    const keptBookings = this.#keptBookings();
    // 0 removes this slot alone, 1 the future ones too.
    let recurr = 0;
    if (is_recurring) {
      const inputs = { type: isAvailable ? 'Available' : 'Unavailable', keptBookings };
      const answer = await this.#modal.openModal(TimeslotDeletePopupComponent, inputs, 'modal-popup');
      // Going back in the popup, or closing it without an answer, sends nothing.
      if (!answer?.isConfirm) return;
      recurr = Number(answer.isDeleteRecurring);
    }
    const question = `Are you sure you want to remove this ${isAvailable ? 'available' : 'unavailable'} time?`;
    const message = [keptBookings.one, question].filter(Boolean).join('<br/>');
    // `ask` is left out for a recurring slot, which the popup has already confirmed.
    const removed = await this.#writes.runWrite({
      ...(!is_recurring && { ask: { message } }),
      send: () => this.#calendar.setTimeSlot({ mode: 'delete', id, recurr }),
      ok: 'Timeslot is removed',
    });
    this.#markChanged();
    if (removed) this.done.emit();
  }

  /** Reloads the calendar's time slots, even after an error: the change may have been saved and only the reply lost. */
  #markChanged(): void {
    this.#state.of(calendarState).forceBlockFrameUpdate.set(true);
  }
}
