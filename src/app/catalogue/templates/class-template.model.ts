/*
 * Turns a raw class template record into typed fields and supplies the price, duration and spot
 * texts that template lists show.
 */
import { isUnlimited, parseSecToMin } from '@core/records/numbers';
import { readRecord } from '@core/records/read-record';
import { lengthText } from '@core/records/texts';
import { EventConstants } from '@app/events/event.constants';
import { TemplateModel } from './template.model';

export class ClassTemplateModel extends TemplateModel {
  static readonly CODE = 'classtemplates';
  static readonly GET_ALL_SERVICES_REQUEST = 'services_class_templates';
  static readonly SERVICE_REQUEST = 'service_class_template';
  /**
   * The empty id sets this option apart from saved templates.
   */
  static readonly DEFAULT_TEMPLATE = { id: '', name: 'No class template' } as const;

  declare readonly description?: string;
  /** The price of a spot. */
  declare readonly rate: number;
  /** The number of spots, or -1 for unlimited. */
  declare readonly max_number: number;
  /** How long before the class bookings can be cancelled, in the unit below. 0 for no limit. */
  declare readonly cancellation_policy: number;
  declare readonly cancellation_policy_type?: string;
  declare readonly restrict_booking_opts?: string;
  declare readonly restrict_booking_package_ids?: readonly string[];
  declare readonly restrict_booking_membership_ids?: readonly string[];

  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: ['enable_booking'],
      wholes: ['duration', 'max_number', 'cancellation_policy'],
      decimals: ['rate'],
      jsonLists: ['packages', 'memberships'],
    });
    // Missing or unreadable numbers end up as 0. The -1 for unlimited is truthy, so it is kept.
    this.max_number ||= 0;
  }

  get price(): number {
    return this.rate;
  }

  /**
   * Counts whole minutes only: 90 seconds gives "1 minute" and 150 gives "2 minutes".
   */
  get durationStr(): string {
    return lengthText(parseSecToMin(this.duration), 'minute');
  }

  /**
   * The unlimited check comes first, as -1 would otherwise be shown as a number. 12 gives "12".
   */
  get maxNumberStr(): string {
    return isUnlimited(this.max_number) ? EventConstants.UNLIMITED_TITLE : String(this.max_number);
  }
}
