import { computed, inject } from '@angular/core';
import { Choices } from '@core/data/choices';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { formatMoney } from '@core/records/money';
import { isNull } from '@core/records/texts';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { EventCategoryService } from '../event-category.service';
import { EventLocationService } from '../event-location.service';
import type { EventModel } from '../event.model';
import { type EventDisplay, type EventView, eventDisplay, trainerOf } from './event-display';

/**
 * Data that the event rows of a page share: trainers, locations, categories and settings. Create this in a
 * field, and load it on each arrival:
 *
 *   protected readonly lists = new EventRowLists();
 *   ngOnEnter() { this.lists.enter(); return this.list.enter(); }
 *
 *   <app-event-item-component [event]="event" [lists]="lists" />
 */
export class EventRowLists {
  readonly #business = inject(BusinessService);
  readonly #categories = inject(EventCategoryService);
  readonly #locations = inject(EventLocationService);
  readonly #state = inject(StateService);
  readonly #trainers = inject(TrainerService);
  readonly #isClientApp = inject(StorageService).isClientApp();

  readonly trainers = new Choices('trainers', () => this.#trainers.getAll());
  readonly locations = new Choices('locations', () => this.#locations.getAllWithRemoved());
  readonly categories = new Choices('categories', () => this.#categories.getAllWithRemoved());
  /** The missing entries for which the lists were loaded again. */
  readonly #sought = new Set<string>();

  readonly view = computed((): EventView => {
    const { user, clientSettings, currencySign } = this.#state.globalState;
    const settings = clientSettings();
    return {
      isClientApp: this.#isClientApp,
      userId: user().id,
      hidesPrices:
        !this.#isClientApp &&
        this.#business.isLimitedBy(TrainerModel.CALENDAR_HIDE_BOOKING_PRICES_PERMISSION),
      hidesClassPrices: settings.hide_schedule_rate,
      showsSpacesLeft: settings.display_class_left_spaces,
      price: (amount) => formatMoney(currencySign(), amount),
    };
  });

  displayOf(event: EventModel, view = this.view()): EventDisplay {
    const trainer = trainerOf(this.trainers.rows(), event);
    const location = this.locations.rows().find(({ id }) => id === event.location_id);
    return eventDisplay(event, { trainer, locationName: location?.name }, view);
  }

  /** Null until the categories have loaded, as all events would change their colour then. */
  colorOf({ category_id }: Pick<EventModel, 'category_id'>): string | null {
    const { isLoaded, rows } = this.categories;
    return isLoaded() ? this.#categories.getColorById(rows(), category_id) : null;
  }

  /** Drops removed trainers from a filter, as users couldn't see or deselect them. Nor can clients see deactivated ones. */
  withoutRemoved(trainerIds: readonly string[]): readonly string[] {
    if (!this.trainers.isLoaded()) return trainerIds;
    const shown = this.trainers.rows().filter((trainer) => !this.#isClientApp || !trainer.is_deactivated);
    const known = [TrainerModel.NO_ASSIGNED_TRAINER, ...shown].map(({ id }) => id);
    return trainerIds.filter((id) => known.includes(id));
  }

  /** Rows are shown before these have loaded. */
  enter(): void {
    for (const list of [this.trainers, this.locations, this.categories]) void list.load();
  }

  /**
   * Loads the names again if an event has one that isn't among them, as it was probably added since. Tries that once for
   * each, as it may also have been deleted.
   */
  findNew({ trainer_id, location_id, category_id }: Partial<EventModel> = {}): void {
    const missing = [
      ...missingIn(this.trainers, trainer_id),
      ...missingIn(this.locations, location_id),
      ...missingIn(this.categories, category_id),
    ];
    if (missing.every((key) => this.#sought.has(key))) return;
    for (const key of missing) this.#sought.add(key);
    void this.refresh();
  }

  /** Loads the latest names when the page is pulled down. */
  async refresh(): Promise<void> {
    const stored = [this.#trainers, this.#locations, this.#categories];
    await Promise.all(stored.map((list) => list.refreshStorage()));
    this.enter();
  }
}

function missingIn(
  { name, isLoaded, rows }: Choices<{ readonly id: string }>,
  id: string | null | undefined,
): readonly string[] {
  return isNull(id) || !isLoaded() || rows().some((row) => row.id === id) ? [] : [`${name} ${id}`];
}
