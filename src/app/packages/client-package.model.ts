import { isUnlimitedCount } from '@core/records/base-model-helpers';
import { readRecord } from '@core/records/read-record';
import { PackageModel } from '@app/catalogue/package.model';
import { badgeStyle } from './service-status';

/** A package that a client holds. */
export class ClientPackageModel extends PackageModel {
  declare readonly id: string;
  /** The package of the catalogue that it was. */
  declare readonly package_id?: string;
  declare readonly client_id: string;
  declare readonly client_name?: string;
  /** What it is called in the catalogue, and what it is called for this client. */
  declare readonly package_name?: string;
  declare readonly name?: string;
  declare readonly package_description?: string;
  declare readonly type: string;
  /** The first day without it, or nothing. */
  declare readonly expiry_date?: string | null;
  declare readonly created?: string;
  declare readonly date_added?: string;
  declare readonly owing: number;
  declare readonly count_sessions_leave: number;
  declare readonly count_classes_leave: number;
  declare readonly package_count_sessions: number;
  declare readonly package_count_classes: number;
  declare readonly deleted: boolean;
  declare readonly renew: boolean;
  /** Notes of the service about the payment at a renewal: markup. */
  declare readonly renew_make_payment?: string;
  declare readonly text_for_collect_pay_for_auto_renew?: string;
  /** What is taken for it once it is restored: markup. */
  declare readonly restore_note?: string;
  /** What was to be taken from a card that is gone, and can be from the one that is stored now. */
  declare readonly rest_to_collect: number;
  /** What its next credit brings about as the last one, beside what is left: "Then renews: …" */
  declare readonly renewal_note?: string;
  /** What is still to come of all that was booked with it. */
  declare readonly booked?: readonly string[];
  declare readonly count_using_discount: number;
  declare readonly subscription_discount: number;

  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: ['deleted', 'renew'],
      wholes: ['count_classes', 'count_sessions'],
      decimals: [
        'owing',
        'count_sessions_leave',
        'count_classes_leave',
        'package_count_sessions',
        'package_count_classes',
        'count_using_discount',
        'subscription_discount',
        'rest_to_collect',
      ],
    });
  }

  get typeStyle(): string {
    return badgeStyle(this.type);
  }
  get sessionLeaveUnlimited(): boolean {
    return isUnlimitedCount(this.count_sessions_leave);
  }
  get classLeaveUnlimited(): boolean {
    return isUnlimitedCount(this.count_classes_leave);
  }
  get packageSessionUnlimited(): boolean {
    return isUnlimitedCount(this.package_count_sessions || this.count_sessions);
  }
  get packageClassUnlimited(): boolean {
    return isUnlimitedCount(this.package_count_classes || this.count_classes);
  }
}
