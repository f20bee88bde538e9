import type { ServerRecord } from '@core/data/reply';
import { addSeconds, now } from '@core/records/clock';
import { DATE_TIME_PATTERN, parse } from '@core/records/days';
import { isUnlimited, readDecimal } from '@core/records/numbers';
import { readRecord } from '@core/records/read-record';
import { counted } from '@core/records/texts';
import { EventConstants } from './event.constants';

export interface EventClientModel extends ServerRecord {
  readonly client_id: string;
  readonly client_info?: {
    readonly first?: string;
    readonly last?: string;
    readonly photo_filename_webpath?: string;
    /** Set for another trainer's client, who has no further details. */
    readonly disabled?: unknown;
  };
  /** The package or membership that pays for the booking. */
  readonly client_package_name?: string;
  readonly client_membership_name?: string;
  /** Booked by the client, who also chose how to pay. */
  readonly is_booked?: unknown;
  readonly charged: number;
}

/** A session, or a class with spots that clients can book. */
export class EventModel extends EventConstants {
  /** Absent until it is saved. */
  declare readonly id?: string;
  /** The start in the business's time zone: "yyyy-MM-dd HH:mm:ss". */
  declare readonly date: string;
  /** In seconds. */
  declare readonly duration: number;
  declare readonly is_class: boolean;
  /** The name of a class, or the subject of a session. */
  declare readonly description?: string | null;
  declare readonly big_description?: string | null;
  declare readonly trainer_id?: string | null;
  declare readonly location_id?: string | null;
  declare readonly category_id?: string | null;
  /** The template from which the event was created. */
  declare readonly class_type_id?: string | null;
  declare readonly session_type_id?: string | null;
  declare readonly session_template_name?: string | null;

  /** A session's price, and a class's price for each client. */
  declare readonly cost: number;
  declare readonly class_rate: number;
  /** -1 is unlimited. */
  declare readonly class_max_number: number;
  declare readonly class_enable_booking?: unknown;
  /** How long before the start a booking can still be cancelled; the unit is a key of `CANCEL_POLICY_TYPES`. */
  declare readonly class_cancellation_policy: number;
  declare readonly class_cancellation_policy_type?: string | null;
  declare readonly agreed_cancellation?: number;
  declare readonly restrict_booking_opts?: string | null;
  declare readonly restrict_booking_package_ids?: readonly string[] | null;
  declare readonly restrict_booking_membership_ids?: readonly string[] | null;

  declare readonly in_waiting_list_count: number;
  /** For the business: how many clients lost their turn, as they couldn't pay for the spot. */
  declare readonly waiting_failed_count: number;
  /** In the client area: whether the signed-in client is on the waiting list, and may join or leave it. */
  declare readonly client_waiting_list: { readonly in?: unknown; readonly allowed?: unknown };
  declare readonly event_settings: {
    readonly display_class_left_spaces?: unknown;
    readonly class_left_spaces?: number | string;
  };
  /**
   * In the client area: whether the signed-in client is booked, and if not, whether and why they can't book.
   */
  declare readonly is_booked?: unknown;
  declare readonly is_disallowed_to_took?: unknown;
  declare readonly message_disallowed_to_took?: string | null;
  declare readonly calendar_hide_prices: boolean;

  declare readonly cancelled: boolean;
  /** Can only be viewed. */
  declare readonly disabled_edition: boolean;
  declare readonly reconcile_status?: string | number | null;
  /** Stays true if a client joins later, although the event is then open again. */
  declare readonly was_reconciled: boolean;
  /** Can be reconciled, but not edited. */
  declare readonly reconcile_only_allowed: boolean;

  /** Empty for a single event. */
  declare readonly repeat_type?: string | null;
  declare readonly repeat_on?: string | null;
  declare readonly repeat_end?: string | null;
  declare readonly repeat_type_value?: string | null;
  declare readonly frequency: number;

  declare readonly notify_clients: boolean;
  declare readonly notify_clients_sms: boolean;
  /** Clients pay with credits of their packages and memberships instead of money. */
  declare readonly use_subscription: boolean;
  declare readonly notes?: string | null;
  declare readonly workout_plan?: string | null;
  declare readonly reconcile_private_notes?: string | null;
  declare readonly event_clients: readonly EventClientModel[];

  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: [
        'is_class',
        'cancelled',
        'disabled_edition',
        'calendar_hide_prices',
        'reconcile_only_allowed',
        'was_reconciled',
        'use_subscription',
        'notify_clients',
        'notify_clients_sms',
      ],
      wholes: [
        'class_max_number',
        'duration',
        'in_waiting_list_count',
        'waiting_failed_count',
        'frequency',
        'class_cancellation_policy',
      ],
      decimals: ['class_rate', 'cost'],
    });
    this.event_settings ??= {};
    this.client_waiting_list ??= {};
    const clients = this.event_clients as readonly EventClientModel[] | undefined;
    this.event_clients = Array.isArray(clients)
      ? clients.map((client) => ({ ...client, charged: readDecimal(client.charged) }))
      : Object.values(clients ?? {});
  }

  get start(): Date {
    return parse(this.date, DATE_TIME_PATTERN);
  }
  /** In the same format as `date`, as the clocks may change during the event. */
  get end(): string {
    return addSeconds(this.date, this.duration);
  }
  get minutes(): number {
    return Math.round((this.duration || 0) / 60);
  }
  get hasUnlimitedSpaces(): boolean {
    return isUnlimited(this.class_max_number);
  }
}

/** An event that a list passes to its page. */
export class EventItemModel extends EventModel {}

/** The words for an event in texts. */
export const eventWords = (isClass: boolean) =>
  isClass
    ? ({ mode: 'class', title: 'Class', plural: 'classes', pluralTitle: 'Classes' } as const)
    : ({ mode: 'session', title: 'Session', plural: 'sessions', pluralTitle: 'Sessions' } as const);

/** Whether any clients are booked into an upcoming event or on its waiting list. */
export const hasUpcomingClients = ({ start, event_clients, in_waiting_list_count }: EventModel): boolean =>
  start.getTime() > now() && event_clients.length + in_waiting_list_count > 0;

/** Shown after a change to an upcoming event. */
export const NOBODY_NOTIFIED = 'Nobody was notified.';

/**
 * Shown after a change to an event's clients or spots: how many of them were notified. That none were is only mentioned if
 * clients expect the event. Others may have been notified, such as those on the waiting list.
 */
export function noticeText(
  notifiedIds: readonly string[],
  isExpected: boolean,
  wereOthersNotified: boolean,
): string {
  const { size } = new Set(notifiedIds);
  if (size) return `${counted(size, 'client')} notified.`;
  if (!isExpected) return '';
  return wereOthersNotified ? "Booked clients weren't notified." : NOBODY_NOTIFIED;
}
