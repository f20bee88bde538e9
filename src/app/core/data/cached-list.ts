import { EmptyError, lastValueFrom } from 'rxjs';
import { AppConstants, type RefreshPeriod } from '@core/constants/app.constants';
import { BaseDataService } from './base-data.service';
import { payloadOf } from './read-reply';

interface Removable {
  readonly id?: string | null;
  readonly is_removed?: boolean;
}

const isPresent = (record: Removable) => !record.is_removed;

/** Returns the records that can be selected: all that aren't deleted, and the current one even if it is. */
export const choicesFor = <T extends Removable>(all: readonly T[], own?: string | null): readonly T[] =>
  all.filter((record) => isPresent(record) || record.id === own);

/**
 * A reference list that is cached on the device, such as trainers, categories, templates or promo codes.
 * Subclasses set the data code and the record class. Call `refreshStorage` after each change, as saving
 * doesn't update the cache.
 */
export abstract class CachedList<T extends object> extends BaseDataService {
  protected abstract readonly code: string;
  protected abstract readonly record: new (data: object) => T;
  protected readonly period: RefreshPeriod = AppConstants.TIME_REFRESH_30MINS;
  /** The entry for "none", shown first in selection lists. */
  protected readonly defaultEntry: object = {};

  /**
   * Returns all records that aren't deleted, in the service's order. Rejects if the service can't be reached,
   * or refuses while none are cached.
   */
  async getAll(): Promise<readonly T[]> {
    return (await this.getAllWithRemoved()).filter(isPresent);
  }

  /** Includes deleted records, whose names are still needed where other records use them. */
  async getAllWithRemoved(): Promise<readonly T[]> {
    return this.toRecords(await this.load());
  }

  /** Like `getAll`, but always requests the list. Rejects if it can't be loaded, even if it is cached. */
  async getLatest(): Promise<readonly T[]> {
    return this.toRecords(Object.values(await this.loadLatest<object>())).filter(isPresent);
  }

  async getAllWithDefault(): Promise<readonly T[]> {
    return this.withDefault(await this.getAll());
  }

  /** Makes the next read request the list from the service. */
  refreshStorage(): Promise<void> {
    return this.refreshStorageTime(this.code);
  }

  getById<R extends { readonly id?: string | null }>(
    list: readonly R[],
    id: string | null | undefined,
  ): R | undefined {
    return list.find((record) => record.id === id);
  }

  protected async load<P = unknown>(): Promise<P> {
    const rows = await this.getStorageData<P>(this.code, this.period);
    // The user has already seen an error message, or the session has ended.
    if (!rows) throw new EmptyError();
    return rows;
  }

  protected async loadLatest<P>(): Promise<P> {
    return payloadOf<P>(await lastValueFrom(this.ask(this.code)));
  }

  protected toRecords(rows: unknown): readonly T[] {
    return Array.isArray(rows) ? rows.map((row: object) => new this.record(row)) : [];
  }

  protected withDefault(list: readonly T[]): readonly T[] {
    return [new this.record(this.defaultEntry), ...list];
  }
}
