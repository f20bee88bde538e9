import { inject } from '@angular/core';
import { AppConstants as Keys } from '@core/constants/app.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { Choices } from '@core/data/choices';
import { BusinessService } from '@core/people/business.service';
import { ClientService } from '@core/people/client.service';
import { StorageService } from '@core/session/storage.service';
import { EventCategoryService } from '@app/events/event-category.service';
import { EventLocationService } from '@app/events/event-location.service';
import { CalendarService } from '../calendar.service';

/** The calendar's filters, except trainers. An empty list means all. */
export interface OthersFilter {
  readonly categoryIds: readonly string[];
  readonly locationIds: readonly string[];
  readonly clientIds: readonly string[];
  /** Restore this filter when the app restarts. */
  readonly rememberOtherFilter: boolean;
}

export const NO_FILTER: OthersFilter = {
  categoryIds: [],
  locationIds: [],
  clientIds: [],
  rememberOtherFilter: false,
};

/** The options of the calendar's filters. */
export class FilterLists {
  readonly #business = inject(BusinessService);
  readonly #calendar = inject(CalendarService);
  readonly #clients = inject(ClientService);
  readonly #trainerId = inject(StorageService).getUser().trainer_id;
  readonly #categories = inject(EventCategoryService);
  readonly #locations = inject(EventLocationService);

  // Load the latest, not the phone's copy: if a colleague has just deleted a selected item, the calendar would look
  // empty.
  readonly categories = new Choices('categories', () => this.#categories.getLatest());
  readonly locations = new Choices('locations', () => this.#locations.getLatest());
  readonly clients = new Choices('clients', () => this.#loadClients());

  /** Drops deleted items once the lists have loaded. */
  withoutDeleted(filter: OthersFilter): OthersFilter {
    const presentIn = (ids: readonly string[], list: Choices<{ readonly id: string }>) =>
      list.isLoaded() ? this.#calendar.toFilter(ids, list.rows()) : ids;
    return {
      ...filter,
      categoryIds: presentIn(filter.categoryIds, this.categories),
      locationIds: presentIn(filter.locationIds, this.locations),
      clientIds: presentIn(filter.clientIds, this.clients),
    };
  }

  /** Trainers limited to their own clients can still see other clients at events, so they can filter by them too. */
  #loadClients() {
    const key = TrainerConstants.CLIENTS_ACCESS_ASSIGNED_CLIENTS_DATA_PERMISSION;
    return this.#business.isLimitedBy(key)
      ? this.#clients.getAll(true, this.#trainerId)
      : this.#clients.getAll();
  }
}

type PhoneStorage = Pick<StorageService, 'getNativeStorage' | 'setNativeStorage'>;

export function storeFilter(storage: PhoneStorage, filter: OthersFilter): void {
  const isKept = filter.rememberOtherFilter;
  storage.setNativeStorage(Keys.CALENDER_REMEMBER_OTHERS_FILTER_KEY, isKept || null);
  if (!isKept) return;
  storage.setNativeStorage(Keys.CALENDER_CATEGORY_FILTER_KEY, filter.categoryIds);
  storage.setNativeStorage(Keys.CALENDER_LOCATION_FILTER_KEY, filter.locationIds);
  storage.setNativeStorage(Keys.CALENDER_CLIENT_FILTER_KEY, filter.clientIds);
}

/** Returns the filter remembered on this phone, or null. */
export function storedFilter(storage: PhoneStorage): OthersFilter | null {
  if (storage.getNativeStorage(Keys.CALENDER_REMEMBER_OTHERS_FILTER_KEY) !== true) return null;
  const idsOf = (key: string) => {
    const ids = storage.getNativeStorage(key);
    return Array.isArray(ids) ? (ids as readonly string[]) : [];
  };
  return {
    categoryIds: idsOf(Keys.CALENDER_CATEGORY_FILTER_KEY),
    locationIds: idsOf(Keys.CALENDER_LOCATION_FILTER_KEY),
    clientIds: idsOf(Keys.CALENDER_CLIENT_FILTER_KEY),
    rememberOtherFilter: true,
  };
}
