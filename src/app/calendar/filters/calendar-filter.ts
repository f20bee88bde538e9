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

/** What the calendar is narrowed to, trainers apart. An empty list stands for all. */
export interface OthersFilter {
  readonly categoryIds: readonly string[];
  readonly locationIds: readonly string[];
  readonly clientIds: readonly string[];
  /** It is still there when the app starts the next time. */
  readonly rememberOtherFilter: boolean;
}

export const NO_FILTER: OthersFilter = {
  categoryIds: [],
  locationIds: [],
  clientIds: [],
  rememberOtherFilter: false,
};

/** What has been removed since it was chosen can't be seen, nor taken out of the choice by hand. */
export function existing(ids: readonly string[], all: readonly { readonly id: string }[]): readonly string[] {
  const known = new Set(all.map(({ id }) => id));
  return ids.filter((id) => known.has(id));
}

/** What the calendar can be narrowed to. */
export class FilterLists {
  readonly #business = inject(BusinessService);
  readonly #calendar = inject(CalendarService);
  readonly #clients = inject(ClientService);
  readonly #trainerId = inject(StorageService).getUser().trainer_id;
  readonly #categories = inject(EventCategoryService);
  readonly #locations = inject(EventLocationService);

  // Whatever the phone knows: by one that a colleague has just removed, the calendar would look empty.
  readonly categories = new Choices('categories', () => this.#categories.getLatest());
  readonly locations = new Choices('locations', () => this.#locations.getLatest());
  readonly clients = new Choices('clients', () => this.#loadClients());

  /**
   * Without what is no longer there, once that is known. If all the others are chosen, that is no filter: it would still hide
   * the events of what was removed, and of what is added later.
   */
  present(filter: OthersFilter): OthersFilter {
    const presentIn = (ids: readonly string[], list: Choices<{ readonly id: string }>) => {
      if (!list.isLoaded()) return ids;
      const found = existing(ids, list.rows());
      return this.#calendar.isFullFilter(found, list.rows()) ? [] : found;
    };
    return {
      ...filter,
      categoryIds: presentIn(filter.categoryIds, this.categories),
      locationIds: presentIn(filter.locationIds, this.locations),
      clientIds: presentIn(filter.clientIds, this.clients),
    };
  }

  /** Who may see their own clients only still sees who comes to the others' events. */
  #loadClients() {
    const key = TrainerConstants.CLIENTS_ACCESS_ASSIGNED_CLIENTS_DATA_PERMISSION;
    return this.#business.isLimitedBy(key)
      ? this.#clients.getAll(true, this.#trainerId)
      : this.#clients.getAll();
  }
}

type Storage = Pick<StorageService, 'getNativeStorage' | 'setNativeStorage'>;

export function storeFilter(storage: Storage, filter: OthersFilter): void {
  const isKept = filter.rememberOtherFilter;
  storage.setNativeStorage(Keys.CALENDER_REMEMBER_OTHERS_FILTER_KEY, isKept || null);
  if (!isKept) return;
  storage.setNativeStorage(Keys.CALENDER_CATEGORY_FILTER_KEY, filter.categoryIds);
  storage.setNativeStorage(Keys.CALENDER_LOCATION_FILTER_KEY, filter.locationIds);
  storage.setNativeStorage(Keys.CALENDER_CLIENT_FILTER_KEY, filter.clientIds);
}

/** The filter that is remembered on this phone; nothing when none is. */
export function storedFilter(storage: Storage): OthersFilter | null {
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
