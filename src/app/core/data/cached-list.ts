import { AppConstants, type RefreshPeriod } from '@core/constants/app.constants';
import { BaseDataService } from './base-data.service';

/**
 * A reference list that the phone keeps for a while: trainers, categories, templates, promo codes. Subclasses name the
 * data code and the record class; writes leave the cache alone, so call `refreshStorage` after them.
 */
export abstract class CachedList<T extends object, O = unknown> extends BaseDataService {
  protected abstract readonly code: string;
  protected abstract readonly record: new (data: object) => T;
  protected readonly period: RefreshPeriod = AppConstants.TIME_REFRESH_30MINS;
  /** The entry for "none", which stands first in lists to choose from. */
  protected readonly defaultEntry: object = {};

  /** All records in the service's order; an empty list when nothing could be loaded. */
  async getAll(options?: O): Promise<readonly T[]> {
    const payload = await this.getStorageData(this.code, this.period);
    const rows = this.rowsOf(payload, options);
    return Array.isArray(rows) ? rows.map((row: object) => new this.record(row)) : [];
  }

  async getAllWithDefault(options?: O): Promise<readonly T[]> {
    return [new this.record(this.defaultEntry), ...(await this.getAll(options))];
  }

  /** The next read asks the service. */
  refreshStorage(): Promise<void> {
    return this.refreshStorageTime(this.code);
  }

  getById<R extends { readonly id?: string | null }>(list: readonly R[], id: string | null | undefined): R | undefined {
    return list.find((record) => record.id === id);
  }

  /** Where the rows lie in the payload, for codes that send more than a plain list. */
  protected rowsOf(payload: unknown, _options?: O): unknown {
    return payload;
  }
}
