/*
 * Lists the reminders page by page, with a menu on each to remove, edit or highlight it. The rows
 * live in the reminders slice of the dashboard state, which the form page marks as stale after a
 * save. Removing and highlighting change just the one row after a successful write, while editing
 * passes the reminder to the form through the navigation parameters.
 */
import { Component, type TemplateRef, inject, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkCircleOutline, createOutline, ellipsisVertical, star, starOutline } from 'ionicons/icons';
import { DateFormats } from '@core/constants/date-formats';
import { PagedList } from '@core/data/paged-list';
import { MergeService } from '@core/data/merge.service';
import { WriteService } from '@core/data/write.service';
import { BasePage } from '@core/page/base-page';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { markup } from '@core/records/markup';
import { StateService } from '@core/state/state.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { EventService } from '@app/events/event.service';
import { dashboardState } from '../dashboard.state';
import { ReminderModel } from './reminder.model';

// Registered icons can be used by name, as in the menu entries below: starOutline is found as
// "star-outline".
addIcons({ checkmarkCircleOutline, createOutline, ellipsisVertical, star, starOutline });

const PAGE_SIZE = 20;

/** The business's reminders, earliest first. */
@Component({
  selector: 'app-dashboard-reminders',
  imports: [DateTimePipe, IonIcon, ListFrameComponent, PlainDirective],
  templateUrl: './dashboard-reminders.page.html',
  styleUrl: './dashboard-reminders.page.css',
})
export default class DashboardRemindersPage extends BasePage {
  readonly #events = inject(EventService);
  readonly #menu = inject(ActionMenuService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  readonly #merges = inject(MergeService);
  readonly #writes = inject(WriteService);

  protected readonly head = viewChild.required<TemplateRef<unknown>>('head');
  /** The reminder whose menu is open. */
  protected readonly chosen = signal(new ReminderModel());
  protected readonly longDay = DateFormats.FULL_DATE_PIPE;
  protected readonly list = new PagedList<ReminderModel>({
    slice: () => this.#state.of(dashboardState).reminders,
    load: ({ page }) => this.#events.getReminders(page),
    record: ReminderModel,
    pageSize: PAGE_SIZE,
    isQuiet: true,
  });

  ngOnEnter(): Promise<void> {
    return this.list.enter();
  }

  /**
   * The parameters are set before navigating, as the form reads them on entry. Without a reminder,
   * the form opens for a new one.
   */
  protected openReminder(reminder?: ReminderModel): void {
    this.#navParams.state = { reminder };
    void this.#nav.navigateForward('/dashboard-reminder');
  }

  protected onClick(reminder: ReminderModel): void {
    // Set before the menu opens, so the signal already holds this reminder when the menu's head is
    // rendered.
    this.chosen.set(reminder);
    // A reminder with a client_id gets no "Edit" entry, but it can still be removed or highlighted
    // here.
    void this.#menu.open(this.head(), [
      { text: 'Remove', icon: 'checkmark-circle-outline', act: () => this.onDone(reminder) },
      {
        text: 'Edit',
        icon: 'create-outline',
        isShown: !reminder.client_id,
        act: () => this.openReminder(reminder),
      },
      {
        text: reminder.is_starred ? 'Unhighlight' : 'Highlight',
        icon: reminder.is_starred ? 'star' : 'star-outline',
        act: () => this.#onStar(reminder),
      },
    ]);
  }

  /**
   * The row is dropped after a successful write, so a cancelled or refused removal leaves the list
   * as it was. No reload is needed.
   */
  protected async onDone(reminder: ReminderModel): Promise<void> {
    const removed = await this.#writes.runWrite({
      ask: { header: 'Remove reminder', message: 'Are you sure you want to remove this reminder?' },
      send: () => this.#events.deleteReminder(reminder.id ?? ''),
      rule: 'result',
      ok: markup`${reminder.description} reminder removed`,
      refused: 'Reminder was not deleted',
      ignoresServiceText: true,
    });
    if (removed) this.list.dropRow(reminder);
  }

  /**
   * Saves the reminder with its highlight flag reversed. The row is then replaced with the record
   * that the save returns, not with the local copy, as the stored reminder may have other changes.
   */
  async #onStar(reminder: ReminderModel): Promise<void> {
    // A new object is built because the listed one is still needed below as the opened version,
    // and must keep its old flag if the save fails.
    const changed = new ReminderModel({ ...reminder, is_starred: !reminder.is_starred });
    const saved = await this.#merges.save({
      opened: reminder,
      typed: changed,
      // If the stored reminder isn't found, the listed version takes its place.
      read: async () => new ReminderModel((await this.#events.findReminder(reminder.id ?? '')) ?? reminder),
      send: (latest) => this.#events.saveReminder(latest),
      ok: `Reminder has been ${changed.is_starred ? 'highlighted' : 'unhighlighted'}`,
    });
    if (saved) this.list.replaceRow(saved.record);
  }
}
