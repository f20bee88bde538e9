import { readRecord } from '@core/records/read-record';
import { TemplateModel } from './template.model';

/** The restriction of online bookings as it is told to clients. */
interface OnlineBookingRestrictions {
  /** Empty for none. */
  readonly restriction: string;
  readonly packages: readonly { readonly name: string }[];
  readonly memberships: readonly { readonly name: string }[];
}

/** A ready-made session. */
export class SessionTemplateModel extends TemplateModel {
  static readonly CODE = 'sessiontemplates';
  static readonly GET_ALL_SERVICES_REQUEST = 'services_session_templates';
  static readonly SERVICE_REQUEST = 'service_session_template';
  static readonly DEFAULT_TEMPLATE = { id: '', name: 'No session template' } as const;

  declare readonly cost: number;
  declare readonly default_session_cost: number;
  /** Whether clients book at the default price. */
  declare readonly use_default_cost?: unknown;
  /** The session is paid with a package or membership instead of its price. */
  declare readonly use_package_membership: boolean;
  /** Who offers it; nobody named means every trainer. */
  declare readonly trainer_ids: readonly string[];
  declare readonly online_booking_restrictions?: OnlineBookingRestrictions | null;
  /** Set only when the service tells of the restriction. */
  declare readonly use_package_membership_restriction?: boolean;
  declare readonly use_none_restriction?: boolean;

  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: ['use_package_membership', 'enable_booking'],
      wholes: ['duration'],
      decimals: ['cost', 'default_session_cost'],
      jsonLists: ['trainer_ids', 'packages', 'memberships'],
    });
    if (this.online_booking_restrictions) {
      const { restriction } = this.online_booking_restrictions;
      this.use_package_membership_restriction = restriction === 'package_membership';
      this.use_none_restriction = !restriction;
    }
  }

  get price(): number {
    return this.cost;
  }

  get durationStr(): string {
    return `${this.duration / 60} minutes`;
  }
}
