import { UserConstants } from '@core/constants/user.constants';
import { readRecord } from '@core/records/read-record';

/** The signed-in user, as the service sends and the phone stores it. */
export class UserModel extends UserConstants {
  declare readonly id?: string;
  declare readonly user_id?: string;
  declare readonly client_id?: string;
  /** Set for staff members only: their permissions apply. */
  declare readonly trainer_id?: string;
  declare readonly account_owner_trainer_id?: string;
  declare readonly first?: string;
  declare readonly last?: string;
  declare readonly email?: string;
  declare readonly phone?: string;
  declare readonly phone1?: string;
  declare readonly phone2?: string;
  declare readonly photo?: string;
  /** Behind a client's initials, everywhere. */
  declare readonly avatar_color?: string;
  declare readonly business_name?: string;
  declare readonly country_id?: string;
  declare readonly country_name?: string;
  declare readonly dial_code?: string;
  declare readonly currency_sign?: string;
  declare readonly date_format?: string;
  /** Of the business. */
  declare readonly timezone?: string;
  declare readonly payment_gateway?: string | null;
  declare readonly trainer_permissions?: Readonly<Record<string, unknown>>;
  /** Set when the client's account hangs on a family account. */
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
  /** Set by the app: the session runs in the client area. */
  declare readonly is_client?: boolean;

  constructor(data: object = {}) {
    super();
    readRecord(this, data);
  }

  /** Tells apart all who use one phone: colleagues have the id of their business in common. */
  get person(): string {
    return [this.is_client ? 'client' : 'business', this.id, this.ownTrainerId].join('/');
  }

  /** The owner's or the staff member's own entry among the trainers. */
  get ownTrainerId(): string | undefined {
    return this.account_owner_trainer_id || this.trainer_id;
  }
}
