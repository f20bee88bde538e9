/*
 * Turns the event form into a schedule, lets the user edit it in a modal and dismisses with the
 * result. EditedForm holds the schedule, and the field signals, the error check and the computed
 * flags for the template all read from it. The event input gives the starting values and the date
 * to count from. The stored event limits which parts can be edited, bounds the end date and
 * decides whether removing a weekday needs a question.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { RepeatTypes } from '@core/constants/repeat-types';
import { AlertService } from '@core/feedback/alert.service';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import {
  CUSTOM_DURATION,
  END_DATE_TYPES,
  type EndType,
  MONTH_DAYS,
  REPEATS,
  isWeekly,
  repeatUnit,
} from '@core/records/repeat-choices';
import { WeekDaysComponent } from '@core/ui/controls/week-days.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { eventWords } from '@app/events/event.model';
import { EMPTY_FORM, type EventForm } from '../event/event-form';
import { type Schedule, endDateError, getRepeatEnd, editableParts, toSchedule } from './schedule';

addIcons({ alertCircleOutline });

const { FORTNIGHTLY_TYPE, MONTHLY_TYPE, WEEKDAYS_COL_FULL } = RepeatTypes;

/** Edits how an event repeats. Returns the schedule to the form without saving it. */
@Component({
  selector: 'app-event-recurring-modal-component',
  imports: [DateTimePipe, FORM, IonIcon, ModalFrameComponent, SaveFooterComponent, WeekDaysComponent],
  templateUrl: './event-recurring-modal.component.html',
  styleUrl: './event-recurring-modal.component.css',
})
export class EventRecurringModalComponent {
  readonly #alert = inject(AlertService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly recurring: Schedule }>();
  readonly event = input(EMPTY_FORM);
  /** The saved event, or null for a new one. */
  readonly stored = input<EventForm | null>(null);
  readonly isEventTimeInPast = input(false);

  /**
   * Both are wrapped in functions because the inputs aren't set yet while fields are initialised,
   * and `save` is only assigned further down.
   */
  protected readonly edited = new EditedForm('schedule', {
    opened: () => toSchedule(this.event()),
    save: () => this.save(),
  });
  readonly #schedule = this.edited.form;
  protected readonly schedule = fields(this.#schedule);
  protected readonly errors = new FieldErrors(() => ({
    repeat_end: endDateError(this.#schedule(), this.stored()?.repeat_end),
  }));

  protected readonly types = REPEATS;
  protected readonly monthDays = MONTH_DAYS;
  protected readonly endTypes = END_DATE_TYPES;
  protected readonly words = computed(() => eventWords(this.event().is_class));
  protected readonly open = computed(() => editableParts(this.#schedule(), this.stored()));
  protected readonly isCustomEnd = computed(() => this.schedule.repeat_end_type() === CUSTOM_DURATION);
  protected readonly isWeekly = computed(() => isWeekly(this.schedule.repeat_type()));
  protected readonly isMonthly = computed(() => this.schedule.repeat_type() === MONTHLY_TYPE);
  protected readonly isFortnightly = computed(() => this.schedule.repeat_type() === FORTNIGHTLY_TYPE);
  protected readonly unit = computed(() => repeatUnit(this.schedule.repeat_type()));
  protected readonly titleOf = (
    list: readonly { readonly id: string; readonly title: string }[],
    id: string,
  ) => list.find((row) => row.id === id)?.title ?? '';

  constructor() {
    closeWithPage(this.handle);
  }

  /**
   * Type and date change in one update, so no reader sees a new type with the old date. The date
   * counts from the event: three months from 31 October give 31 January, and the type for no end
   * gives null.
   */
  protected changeEnd(type: EndType): void {
    this.#schedule.update((schedule) => ({
      ...schedule,
      repeat_end_type: type,
      repeat_end: getRepeatEnd(type, this.event().date),
    }));
  }

  /** Removing a weekday from a series deletes its later events, so ask first. */
  protected async changeDays(days: readonly string[]): Promise<void> {
    // Finds a single day, so it relies on the control dropping at most one day per change.
    const removed = this.schedule.repeatDays().find((day) => !days.includes(day));
    // Set before the question, so the form already shows the new days while it is open.
    this.schedule.repeatDays.set(days);
    // A day that was only added in this form, or any day of a new event, has no saved events to
    // lose and goes without a question.
    if (!removed || !this.stored()?.repeatDays.includes(removed)) return;
    const { plural } = this.words();
    const answer = await this.#alert.ask({
      header: 'Deletion confirmation',
      message:
        markup`Are you sure you want to remove all of these future recurring ${WEEKDAYS_COL_FULL[removed]} ${plural}?` +
        `<br/><b>This is not reversible, all booking data for these future ${plural} will be removed immediately.</b>`,
    });
    // Any other answer puts the day back into what is chosen by then, not into the old list. The
    // Set prevents a duplicate if the day was ticked again meanwhile, and sorting restores the
    // order: 1 and 5 with 3 put back become 1, 3, 5.
    if (answer !== 'yes')
      this.schedule.repeatDays.update((chosen) => [...new Set([...chosen, removed])].sort());
  }

  /**
   * If the check fails, its falsy result is returned and the modal stays open.
   */
  protected readonly save = (): unknown =>
    this.errors.check() && this.handle.dismiss({ dismissed: true, recurring: this.#schedule() });
}
