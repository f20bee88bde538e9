/*
 * Form for a new or an existing reminder, which arrives through the navigation state. Entering the
 * page fills the opened signal, the edited form takes its starting values from there, and the
 * fields, title and errors read the form. Saving checks the errors, hands the opened and the typed
 * version to the merge service, marks the reminder list as stale and goes back.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MergeService } from '@core/data/merge.service';
import { EditorPage } from '@core/page/editor-page';
import { EditedForm } from '@core/page/edited-form';
import { now } from '@core/records/clock';
import { isPast, parse, toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { isEmpty } from '@core/records/texts';
import { StateService } from '@core/state/state.service';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { NavService } from '@core/utilities/nav.service';
import { EventService } from '@app/events/event.service';
import { dashboardState } from '../dashboard.state';
import { ReminderModel } from './reminder.model';

/** Adds or edits a reminder. */
@Component({
  selector: 'app-reminder',
  imports: [EditorFrameComponent, FORM],
  template: `
    <app-editor-frame [title]="title()" [mayLeave]="mayLeave" [back]="onBack" [save]="onSave">
      <div class="form-group">
        <app-field label="Reminder date" [hasError]="errors.has('date')">
          <app-date-control controlId="reminder-form-date" [(model)]="reminder.date" />
        </app-field>
        <app-field [hasError]="errors.has('description')">
          <textarea
            id="reminder-form-description"
            rows="8"
            placeholder="Reminder text"
            aria-label="Reminder text"
            [(ngModel)]="reminder.description"
          ></textarea>
        </app-field>
      </div>
    </app-editor-frame>
  `,
  styles: `
    textarea {
      min-height: 192px;
    }
  `,
})
export default class DashboardReminderPage extends EditorPage {
  readonly #events = inject(EventService);
  readonly #merges = inject(MergeService);
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);
  protected readonly home = '/tabs/dashboard/reminders';

  /**
   * Null until the page is entered, which is how isReady tells a page without data from a new
   * reminder. Until then, the form gets an empty model and an empty id.
   */
  readonly #opened = signal<ReminderModel | null>(null);
  readonly #edited = new EditedForm('reminder', {
    opened: () => this.#opened() ?? new ReminderModel(),
    recordId: () => this.#opened()?.id ?? '',
    isReady: () => this.#opened() !== null,
    save: () => this.onSave(),
  });
  readonly mayLeave = this.#edited.mayLeave;
  readonly #record = this.#edited.form;
  protected readonly reminder = fields(this.#record);
  protected readonly title = computed(() => `${this.#record().id ? 'Edit' : 'Add'} reminder`);
  protected readonly errors = new FieldErrors(() => {
    const { date, description } = this.#record();
    // An empty date is not parsed. It is reported below as true, without a message, while a past
    // date gives the text and a valid one gives false.
    const isOver = !isEmpty(date) && isPast(parse(date));
    return {
      date: isEmpty(date) || (isOver && 'Reminder date must not be earlier than today'),
      description: isEmpty(description?.trim()),
    };
  });

  ngOnEnter(): void {
    const reminder = this.navParams.state?.['reminder'] as ReminderModel | undefined;
    // The passed reminder is wrapped in a new model, so the form doesn't work on the object shown
    // in the list. Without one, the form starts with today's date.
    this.#opened.set(new ReminderModel(reminder ?? { date: toDay(now()) }));
  }

  protected readonly onBack = (): Promise<boolean> => this.#nav.navigateBack(this.home);

  protected readonly onSave = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const opened = this.#edited.opened();
    // Undefined for a new reminder. Then read is false, as there is no stored version to fetch,
    // and the success message says "added".
    const { id } = opened;
    // For an existing reminder, read fetches the stored version and falls back to the opened one
    // if it isn't found.
    const saved = await this.#merges.save({
      form: this.#edited,
      opened,
      typed: this.#record(),
      read:
        id !== undefined && (async () => new ReminderModel((await this.#events.findReminder(id)) ?? opened)),
      send: (reminder) => this.#events.saveReminder(reminder),
      names: { date: 'Reminder date', description: 'Reminder text' },
      adds: id ? undefined : 'reminder',
      ok: `Reminder has been ${id ? 'changed' : 'added'}`,
    });
    // Without a save, the page stays open with what was typed, and the list isn't marked as stale.
    if (!saved) return;
    this.#state.markStale(this.#state.of(dashboardState).reminders);
    // If the user has already left during the save, going back now would take them away from
    // another page.
    if (this.isOnTop()) await this.onBack();
  };
}
