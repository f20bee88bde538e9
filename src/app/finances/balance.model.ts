import type { ClientModel } from '@core/people/client.model';
import { readRecord } from '@core/records/read-record';

/** A client's account balance: an amount due or in credit. */
export class BalanceModel {
  static readonly CODE = 'balances';

  declare readonly client_id?: string;
  declare readonly client?: ClientModel;
  /** Whether the client was removed. */
  declare readonly is_removed: boolean;
  declare readonly owing?: number | null;
  declare readonly incredit?: number | null;
  declare readonly status?: string;
  declare readonly description?: string;
  declare readonly subTitle?: string;
  declare readonly locationName?: string;
  declare readonly cancelled?: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_removed'] });
  }
}
