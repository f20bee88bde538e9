import { UserConstants } from '@core/constants/user.constants';
import { readRecord } from '@core/records/read-record';

/** The signed-in user, as sent by the service and stored on the device. */
export class UserModel extends UserConstants {
  declare readonly id?: string;
  declare readonly user_id?: string;
  declare readonly client_id?: string;
  /** Only set for staff, whose permissions then apply. */
  declare readonly trainer_id?: string;
  declare readonly account_owner_trainer_id?: string;
  declare readonly first?: string;
  declare readonly last?: string;
  declare readonly email?: string;
  declare readonly phone?: string;
  declare readonly phone1?: string;
  declare readonly phone2?: string;
  declare readonly photo?: string;
  /** The background colour of the client's initials. */
  declare readonly avatar_color?: string;
  declare readonly business_name?: string;
  declare readonly country_id?: string;
  declare readonly country_name?: string;
  declare readonly dial_code?: string;
  declare readonly currency_sign?: string;
  declare readonly date_format?: string;
  /** The time zone of the business. */
  declare readonly timezone?: string;
  declare readonly payment_gateway?: string | null;
  declare readonly trainer_permissions?: Readonly<Record<string, unknown>>;
  /** The master account, if the client is another member of a family. */
  declare readonly parent_family_account_id?: string | null;
  declare readonly has_clientpay_no_paypal?: boolean | number;
  declare readonly has_paypal_clientpay?: boolean | number;
  declare readonly hide_schedule_rate?: boolean | number;
  declare readonly disallow_register_payment_info_without_purchases?: boolean | number;
  declare readonly default_cost?: number;
  declare readonly default_class_duration?: number;
  declare readonly default_session_duration?: number;
  declare readonly redirect_after_login?: string | null;
  declare readonly redirect_after_signup?: string | null;
  /** Set by the app if the user is a client. */
  declare readonly is_client?: boolean;

  constructor(data: object = {}) {
    super();
    readRecord(this, data);
  }

  /**
   * Identifies the user among all who use this device. The id alone isn't enough, as colleagues share the id
   * of their business.
   */
  get person(): string {
    return [this.is_client ? 'client' : 'business', this.id, this.ownTrainerId].join('/');
  }

  /** The trainer id of the owner or member of staff. */
  get ownTrainerId(): string | undefined {
    return this.account_owner_trainer_id || this.trainer_id;
  }
}
