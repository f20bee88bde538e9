/*
 * Runs a settings page that saves in two ways. The switches form one record: read() gathers it
 * from two services, the form edits it through `setting`, and write() sends it back in one go. The
 * lists are saved entry by entry: an action opens a dialog or asks for confirmation, and the list
 * is reloaded afterwards so that it shows what is stored. refresh() loads both halves, on entering
 * the page and after a category has been added or changed.
 */
import { Component, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { createOutline, trashOutline } from 'ionicons/icons';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { RecordPage } from '@core/page/record-page';
import { NotifyClientsService } from '@core/people/notify-clients.service';
import { SettingService } from '@core/people/setting.service';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { EntryNameComponent } from '@core/ui/entry-name/entry-name.component';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import type { EventCategoryModel } from '@app/events/event-category.model';
import { allOf } from '../all-of';
import { CategoryModal } from './category-modal.component';
import { ColorSampleComponent } from './color-sample.component';
import { EntryListComponent } from './entry-list.component';
import { type Entry, type ReferenceList, categoryLists, nameLists } from './reference-lists';
import { SettingGroupComponent } from './setting-group.component';

// The action menu gets these icons by name, as strings in openActions(), so they have to be
// registered here.
addIcons({ createOutline, trashOutline });

/**
 * The keys requested from SettingService and, through their literal types, keys of the record as
 * well. Another one also needs a default in emptyRecord, a place in read() and a setter in
 * write().
 */
const SWITCHES = [
  'hide_watch_exercise_video',
  'calendar_hide_prices',
  'start_calendar_week_on_sunday',
] as const;

/** The switches of the page. `email` and `sms` are the defaults for a new booking. */
type OtherSettings = Readonly<Record<(typeof SWITCHES)[number] | 'email' | 'sms', boolean>>;

/** The business's lists, which are saved immediately, and switches that are saved with "Save". */
@Component({
  selector: 'app-setting-miscellaneous',
  imports: [
    ColorSampleComponent,
    EditorFrameComponent,
    EntryListComponent,
    FORM,
    RetryComponent,
    SettingGroupComponent,
  ],
  templateUrl: './setting-miscellaneous.page.html',
})
export default class SettingMiscellaneousPage extends RecordPage<OtherSettings> {
  readonly #loader = inject(LoaderService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #notices = inject(NotifyClientsService);
  readonly #settings = inject(SettingService);
  readonly #state = inject(StateService);

  readonly name = 'calendar, notification and workout settings';
  protected readonly emptyRecord: OtherSettings = {
    hide_watch_exercise_video: false,
    calendar_hide_prices: false,
    start_calendar_week_on_sunday: false,
    email: false,
    sms: false,
  };
  protected readonly setting = fields(this.record);
  protected readonly categories = categoryLists();
  /**
   * The cast drops the specific entry types, so that the same methods can edit and delete entries
   * of each of these lists.
   */
  protected readonly named = nameLists() as unknown as readonly ReferenceList[];

  override ngOnEnter(): Promise<void> {
    return this.refresh();
  }

  /**
   * An arrow function in a field, because addCategory() hands it over as a bare callback and
   * `this` must still be the page.
   */
  protected readonly refresh = async (): Promise<void> => {
    // Both lists of categories come from the same stored copy, so one reload is enough.
    const [sessions, classes] = this.categories;
    // The second list loads only after the first has renewed the stored copy. Side by side, it
    // could still read the old one.
    const categories = sessions.reload().then(classes.entries.load);
    await Promise.all([this.load(), categories, ...this.named.map((list) => list.reload())]);
  };

  protected async read(): Promise<OtherSettings> {
    const [{ email, sms }, switches] = await Promise.all([
      this.#notices.getNotifyClients(),
      this.#settings.getSetting(SWITCHES),
    ]);
    // Picks the keys by name, so that anything else in the answer stays out of the record.
    const { hide_watch_exercise_video, calendar_hide_prices, start_calendar_week_on_sunday } = switches;
    return { hide_watch_exercise_video, calendar_hide_prices, start_calendar_week_on_sunday, email, sms };
  }

  protected async write(setting: OtherSettings): Promise<unknown> {
    // Uses the record passed in rather than `setting`, so that all three requests carry values of
    // the same state.
    const send = (latest: OtherSettings) =>
      allOf([
        this.#notices.setNotifyClients(latest),
        this.#settings.setWatchExerciseVideo(latest.hide_watch_exercise_video),
        this.#settings.setCalendarSettings(latest.calendar_hide_prices, latest.start_calendar_week_on_sunday),
      ]);
    const refused = 'Unable to save notify clients';
    const saved = await this.storeChanges(setting, { send, ok: 'Your changes have been saved', refused });
    // Open calendars have to show or hide prices.
    if (saved) this.#state.markEventsChanged();
    // Runs whether or not `saved` is truthy. The three requests are separate, so some may have
    // succeeded although the save as a whole was refused.
    await this.#notices.refreshStorage();
    return saved;
  }

  /**
   * Passes no entry, as there is none to edit yet. Success refreshes everything, since both
   * category lists share one stored copy.
   */
  protected addCategory(list: ReferenceList<EventCategoryModel>): Promise<void> {
    return this.#edit(list as unknown as ReferenceList, undefined, this.refresh);
  }

  protected async editCategory(
    list: ReferenceList<EventCategoryModel>,
    initialValue: EventCategoryModel,
  ): Promise<void> {
    const changed = await this.#modal.openModal(CategoryModal, { list, initialValue });
    // A change affects the copy shared by both category lists, so it needs the full refresh.
    // Otherwise reloading this list will do.
    await (changed ? this.refresh() : list.reload());
  }

  protected editName(list: ReferenceList, entry?: Entry): Promise<void> {
    return this.#edit(list, entry, () => list.reload());
  }

  protected openActions(list: ReferenceList, entry: Entry): Promise<void> {
    return this.#menu.open(entry.name ?? '', [
      { text: 'Edit', icon: 'create-outline', act: () => this.editName(list, entry) },
      { text: 'Delete', icon: 'trash-outline', isDanger: true, act: () => this.#remove(list, entry) },
    ]);
  }

  /**
   * `then` is the reload that suits a successful change: the list alone for a name, the whole page
   * for a new category.
   */
  async #edit(list: ReferenceList, entry: Entry | undefined, then: () => Promise<void>): Promise<void> {
    const changed = await this.#modal.openModal(EntryNameComponent, { list, entry }, 'modal-popup');
    // Reload even if nothing was saved, as the entry may have been deleted.
    await (changed ? then() : list.reload());
  }

  async #remove(list: ReferenceList, entry: Entry): Promise<void> {
    // The question is obtained before anything is deleted, and without one the removal ends here.
    const ask = await this.#loader.duringVisit(() => list.removalQuestion(entry));
    if (!ask) return;
    const removed = await this.store({
      ask,
      // A function, so that building these options doesn't delete anything yet; store() decides
      // when to call it.
      send: () => list.source.remove(entry),
      rule: list.source.removed ?? 'payload',
      refused: list.texts.unremoved,
    });
    if (removed) await list.reload();
  }
}
