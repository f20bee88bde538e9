import { EmptyError, lastValueFrom } from 'rxjs';
import { AppConstants, type RefreshPeriod } from '@core/constants/app.constants';
import { BaseDataService } from './base-data.service';
import { payloadOf } from './read-reply';

interface Removable {
  readonly id?: string | null;
  readonly is_removed?: boolean;
}

const isThere = (record: Removable) => !record.is_removed;

/** Of all that there ever were, those that can be chosen for a record: what it has stays, though it was removed. */
export const choicesFor = <T extends Removable>(all: readonly T[], own?: string | null): readonly T[] =>
  all.filter((record) => isThere(record) || record.id === own);

/**
 * A reference list that the phone keeps for a while: trainers, categories, templates, promo codes. Subclasses name the
 * data code and the record class. Writes leave the cache alone: call `refreshStorage` after them.
 */
export abstract class CachedList<T extends object> extends BaseDataService {
  protected abstract readonly code: string;
  protected abstract readonly record: new (data: object) => T;
  protected readonly period: RefreshPeriod = AppConstants.TIME_REFRESH_30MINS;
  /** The entry for "none", which stands first in lists to choose from. */
  protected readonly defaultEntry: object = {};

  /** All that can be chosen, in the service's order. It rejects when they can't be read and the phone knows none. */
  async getAll(): Promise<readonly T[]> {
    return (await this.getAllWithRemoved()).filter(isThere);
  }

  /** Also those that were removed, and that other records still have: for their names. */
  async getAllWithRemoved(): Promise<readonly T[]> {
    return this.toRecords(await this.load());
  }

  /** The same as `getAll`, as the service has them by now. It rejects when they can't be read, whatever the phone knows. */
  async getLatest(): Promise<readonly T[]> {
    return this.toRecords(Object.values(await this.loadLatest<object>())).filter(isThere);
  }

  async getAllWithDefault(): Promise<readonly T[]> {
    return this.withDefault(await this.getAll());
  }

  /** The next read asks the service. */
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
    // The user has been told, or has no session any more.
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
