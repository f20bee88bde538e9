import { isUnlimitedCount } from '@core/records/base-model-helpers';
import { readRecord } from '@core/records/read-record';
import { PackageModel } from '@app/catalogue/package.model';
import { badgeStyle } from './service-status';

export class ClientPackageModel extends PackageModel {
  declare readonly id: string;
  /** The package in the catalogue. */
  declare readonly package_id?: string;
  declare readonly client_id: string;
  declare readonly client_name?: string;
  /** The name for this client, also in `name`. `original_name` is the one in the catalogue. */
  declare readonly package_name?: string;
  declare readonly name?: string;
  declare readonly original_name?: string;
  declare readonly package_description?: string;
  declare readonly type: string;
  /** The first day after the package, or null. */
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
  /** What affects automatic payments, and so requires the right to take payments: "edit", "cancel", "delete", "restore". */
  declare readonly payment_changes?: readonly string[];
  /** The service's notes on how renewals are paid: markup. */
  declare readonly renew_make_payment?: string;
  declare readonly text_for_collect_pay_for_auto_renew?: string;
  /** What will be collected once it is restored: markup. */
  declare readonly restore_note?: string;
  /** The amount still due when the payment method was removed. It can be collected from the new one. */
  declare readonly rest_to_collect: number;
  /** "Then renews: …", if the next credit is the last one. */
  declare readonly renewal_note?: string;
  /** Upcoming bookings made with it. */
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

  /** Whether it has been used, and has no credits left with this total of sessions or classes. */
  isUsedUp(isClass: boolean, total: number): boolean {
    const sessions = this.package_count_sessions - this.count_sessions_leave;
    const classes = this.package_count_classes - this.count_classes_leave;
    const [used, others] = isClass
      ? [classes, this.count_sessions_leave]
      : [sessions, this.count_classes_leave];
    return !others && total <= used && sessions + classes > 0;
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
