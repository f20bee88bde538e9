import { readRecord } from '@core/records/read-record';

type Flag = boolean | number | string | null;

export type PayMode =
  'pay_with_card' | 'paypal_payment' | 'pay_with_incredit' | 'deduct_package' | 'deduct_membership';

/** A class, for the client who wants to book it. */
export interface ClassDetails {
  /** The latest date, location, trainer and free spots, as the class may come from an older list. */
  readonly date?: string;
  readonly duration?: number;
  readonly location_id?: string | null;
  readonly trainer_id?: string | null;
  readonly class_left_spaces?: number | string;
  readonly enable_class_booking?: Flag;
  readonly is_full_class?: Flag;
  readonly is_event_blocked_to_book?: Flag;
  readonly specific_payment_for_online_package_purchases?: Flag;
  readonly waiting_list_join_enabled?: Flag;
  readonly waiting_list_joined?: Flag;
  readonly disable_waiting_list?: Flag;
  readonly display_class_left_spaces?: Flag;
  readonly left_spaces_title?: string | false | null;
  readonly hide_schedule_rate?: Flag;
}

/** A package with which the client can book. */
interface HeldPackage {
  readonly id: string;
  readonly package_name_f?: string;
  /** What the client pays if the next credit is the last one and the package renews (markup), or "". */
  readonly renewal_text?: string;
}

interface Ticked {
  readonly id: string;
  readonly checked?: Flag;
}

/** Whether the signed-in client can book an event, and how to pay for it. */
export class BookingPermissionModel {
  static readonly PAY_WITH_CARD = 'pay_with_card';
  static readonly PAY_WITH_PAYPAL = 'paypal_payment';
  static readonly PAY_WITH_INCREDIT = 'pay_with_incredit';
  static readonly PAY_WITH_PACKAGE = 'deduct_package';
  static readonly PAY_WITH_MEMBERSHIP = 'deduct_membership';
  // Restrictions for an event, which clients can't choose.
  static readonly PAY_WITH_PAYMEMT_ONLY = 'payment_only';
  static readonly PAY_WITH_MEMBERSHIP_PACKAGE = 'package_membership';
  static readonly DISALLOW_BOOKING = 'disallow_bookings';
  // The page to which the store returns.
  static readonly CLASS_BOOKING = 'class_booking';
  static readonly MULTI_CLASS_BOOKING = 'multi_class_booking';
  static readonly SESSION_BOOKING = 'session_booking';

  /**
   * The notices that the client reads here. They are sent back with the booking, which the service refuses if
   * one is missing.
   */
  declare readonly seen?: readonly string[];
  declare readonly is_class?: Flag;
  declare readonly event_cost?: number;
  declare readonly free_booking?: Flag;
  /** The business's rule, and the event's own. */
  declare readonly global_event_pay_options?: string | null;
  declare readonly event_pay_options?: string | null;
  declare readonly restrict_booking_opts?: string | null;
  declare readonly disallow_bookings?: Flag;
  declare readonly booking_unavailable_due_times?: Flag;
  declare readonly is_full_class?: Flag;
  declare readonly already_booked?: Flag;
  declare readonly force_book?: Flag;
  declare readonly way_payment: {
    readonly allow_package?: Flag;
    readonly allow_membership?: Flag;
    readonly allow_payment?: Flag;
    readonly allow_in_credit?: Flag;
  };
  declare readonly exist_way_of_payment?: Flag;
  declare readonly payment: {
    readonly gateway_name?: string | null;
    readonly payment_gateway?: string | null;
    readonly pay_method_name?: string | null;
    readonly paymethod_name?: string | null;
    readonly suffix_for_label_pay_with_card?: string | null;
    readonly has_pay_method_connected?: Flag;
    readonly pay_button_title?: string | null;
    readonly paypalform?: unknown;
  };
  declare readonly packages?: readonly HeldPackage[] | null;
  declare readonly memberships: {
    readonly list_of_client_memberships?:
      readonly { readonly id: string; readonly membership_name_f?: string }[] | null;
  };
  declare readonly allow_paymethod_add?: Flag;
  declare readonly is_client_pay_allowed?: Flag;
  declare readonly in_credit_pay?: Flag;
  declare readonly specific_payment_for_online_package_purchases: boolean;
  declare readonly restrictions_data?: {
    readonly packages?: readonly Ticked[];
    readonly memberships?: readonly Ticked[];
  } | null;
  declare readonly restricted_services_text?: { readonly message?: string } | string | null;
  declare readonly title_booking_form?: string | null;
  declare readonly no_credits?: Flag;
  declare readonly payment_only?: Flag;
  declare readonly browse_purchase_pack_memb?: Flag;
  declare readonly waiting_list_join_enabled?: Flag;
  declare readonly waiting_list_join_confirmation_condition?: string | null;
  declare readonly class_details?: ClassDetails | null;

  // Added by the app. The first three are the client's choice.
  declare readonly paymode?: PayMode | null;
  declare readonly packageId: string;
  declare readonly membershipId: string;
  /** Whether the client pays now. */
  declare readonly need_to_pay?: boolean;
  declare readonly isNoPaymode?: boolean;
  declare readonly disabledBooking?: boolean;
  declare readonly isHideBookClassNew?: boolean;
  /** If the event only accepts these, the store offers only these. */
  declare readonly restricPackages?: readonly string[];
  declare readonly restricMemberships?: readonly string[];

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['specific_payment_for_online_package_purchases'] });
    this.way_payment ??= {};
    this.payment ??= {};
    this.memberships ??= {};
    this.packageId ??= '';
    this.membershipId ??= '';
  }
}
