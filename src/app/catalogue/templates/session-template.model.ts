import { readRecord } from '@core/records/read-record';
import { TemplateModel } from './template.model';

/** The online booking restriction as shown to clients. */
interface OnlineBookingRestrictions {
  /** Empty if there is none. */
  readonly restriction: string;
  readonly packages: readonly { readonly name: string }[];
  readonly memberships: readonly { readonly name: string }[];
}

export class SessionTemplateModel extends TemplateModel {
  static readonly CODE = 'sessiontemplates';
  static readonly GET_ALL_SERVICES_REQUEST = 'services_session_templates';
  static readonly SERVICE_REQUEST = 'service_session_template';
  static readonly DEFAULT_TEMPLATE = { id: '', name: 'No session template' } as const;

  declare readonly cost: number;
  declare readonly default_session_cost: number;
  /** Whether clients pay the default price. */
  declare readonly use_default_cost?: unknown;
  /** Whether the session is paid with a package or membership instead of its price. */
  declare readonly use_package_membership: boolean;
  /** The trainers who offer it. Empty means all trainers. */
  declare readonly trainer_ids: readonly string[];
  declare readonly online_booking_restrictions?: OnlineBookingRestrictions | null;
  /** Only set if the service sends the restriction. */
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
