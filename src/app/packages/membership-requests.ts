/*
 * Builds the server requests for catalogue memberships and for the memberships of clients, and
 * leaves sending them to the base class. Most changes to a client's membership go through
 * `#manage`, which sends one shared request and tells the operations apart by a mode. Changes to a
 * single period, retried charges and Paysmart links have requests of their own. Nothing is
 * validated or kept here, so callers must check values and ask the user first.
 */
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { asRemoved } from '@core/data/removed';
import type { ServerRecord } from '@core/data/reply';
import { toBit } from '@core/records/numbers';
import { MembershipModel as Membership } from '@app/catalogue/membership.model';

/** The kind of credits that a request is about. */
const eventType = (isClasses: boolean) =>
  isClasses ? Membership.EVENT_CLASSES_TYPE : Membership.EVENT_SESSIONS_TYPE;

/** How many periods of a rollover are shown ahead. */
const ROLLOVER_PREVIEW = 12;

/** The new state of a payment period. */
export interface PeriodChange {
  /**
   * The id of the period, not of the membership. It is sent as `membership_period_id`.
   */
  readonly id: string;
  /**
   * Skipping a period sets this to true, whether or not the charge is skipped with it.
   */
  readonly deleted: boolean;
  /**
   * Separate from `deleted`, so a payment can be skipped while the charge that goes with it stays.
   */
  readonly skip_charge: boolean;
  readonly skip_credits: boolean;
  /** A fee that replaces the amount. If undefined, the fee stays as it is. */
  readonly susp_fee?: number;
}

/** Requests about memberships in the catalogue and those of clients. */
export abstract class MembershipRequests extends BaseDataService {
  readonly saveService = (service: object) => this.hapiSet(Membership.SERVICE_REQUEST, service);
  readonly deleteService = (id: string) => this.hapiDelete(Membership.SERVICE_REQUEST, id);

  /**
   * Requests the first page only, of either the active memberships or the history.
   */
  readonly getClientMemberships = (client_id: string, isActive: boolean) =>
    this.hapiGet(Membership.CLIENT_REQUEST, {
      client_id,
      mode: isActive ? Membership.ACTIVE_MODE : Membership.HISTORY_MODE,
      page: 1,
    });
  /**
   * Extra fields are spread last, so a field with the same name would replace the membership id.
   */
  readonly getPaymentPeriods = (membership_client_id: string, fields: ServerRecord = {}) =>
    this.hapiGet(Membership.PAYMENT_PERIODS_REQUEST, { membership_client_id, ...fields });
  /**
   * The answer covers either classes or sessions. A membership with both needs two calls.
   */
  readonly getScheduleData = (membership_client_id: string, isClasses: boolean) =>
    this.hapiGet(Membership.GET_SCHEDULE_DATA_REQUEST, {
      event_type: eventType(isClasses),
      membership_client_id,
    });
  /** Whether a change has to be made on the payment schedule too. */
  readonly getWarningBeforeEdit = (membership_client_id: string) =>
    this.hapiGet(Membership.GET_WARNING_BEFORE_EDIT_REQUEST, { membership_client_id });
  /** The upcoming periods for which payments can be linked. */
  readonly getScheduleItems = (membership_client_id: string) =>
    this.hapiGet(Membership.GET_SCHEDUE_ITEM_REQUEST, {
      get_params: { setup_recurring: 1, membership_client_id },
    });
  /** The payment periods that a membership will have. */
  readonly getRecurringPeriodsGenerate = (
    start_date: string,
    membership: Pick<Membership, 'unlimited_membership' | 'term_period'> & { readonly term_count?: number },
  ) =>
    this.hapiGet(Membership.GENERATE_RECURRING_PERIODS_REQUEST, {
      get_params: {
        start_date,
        term_count: membership.unlimited_membership ? ROLLOVER_PREVIEW : membership.term_count,
        term_period: membership.term_period,
      },
    });

  readonly saveForClient = (assignment: object) => this.hapiSet(Membership.ASSIGN_CLIENT_REQUEST, assignment);
  /**
   * Sends the same request as `#manage` but adds nothing, so the caller has to include `mode` and
   * `membership_client_id`.
   */
  readonly editClientMembership = (change: object) => this.hapiSet(Membership.MANAGEMENT_REQUEST, change);
  /**
   * Unlimited credits have no flag of their own here. The caller passes the value that stands for
   * unlimited as the count.
   */
  readonly saveCredits = (id: string, credits_count: number, isClasses: boolean) =>
    this.#manage(id, Membership.MANAGE_CREDITS_MODE, { event_type: eventType(isClasses), credits_count });
  readonly saveRecurringAmount = (id: string, recurring_item_id: string, recurring_item_amount: number) =>
    this.#manage(id, Membership.MANAGE_RECURRING_AMOUNT_MODE, { recurring_item_id, recurring_item_amount });
  /**
   * Unlike credits, the duration has a separate flag for unlimited, which is sent along with the
   * count.
   */
  readonly saveDuration = (id: string, term_count: number, unlimited_membership: boolean) =>
    this.#manage(id, Membership.MANAGE_DURATION_MODE, { term_count, unlimited_membership });
  readonly savePaymentAmount = (id: string, payment_amount: number) =>
    this.#manage(id, Membership.MANAGE_PAYMENT_AMOUNT_MODE, { payment_amount });
  readonly saveStartDate = (id: string, start_date: string, fields?: ServerRecord) =>
    this.#manage(id, Membership.MANAGE_START_DATE_MODE, { start_date, ...fields });
  /**
   * Shares its mode with `removeLinkedPaymentSchedule`. The field that is sent decides whether a
   * payment is linked or the link is removed.
   */
  readonly saveRecurringPayment = (id: string, payment_category_id: string) =>
    this.#manage(id, Membership.MANAGE_RECURRING_PAYMENT, { payment_category_id });
  readonly removeLinkedPaymentSchedule = (id: string) =>
    this.#manage(id, Membership.MANAGE_RECURRING_PAYMENT, { remove_connection: 1 });
  /**
   * Goes to the payment gateway's request instead of `#manage`, and needs the client's id as well.
   */
  readonly removeLinkedPaysmartSchedule = (client_id: string, membership_client_id: string) =>
    this.hapiSet(PaymentGatewayConstants.MANAGE_PAYSMART_REQUEST, {
      action: 'disconnect_membership',
      client_id,
      membership_client_id,
    });
  readonly cancelClientMembership = (id: string) => this.#manage(id, Membership.MANAGE_CANCEL_MODE);
  readonly resumeClientMembership = (id: string) => this.#manage(id, Membership.MANAGE_RESUME_MODE);
  /**
   * The two period ids are optional and mark the ends of the pause.
   */
  readonly pauseClientMembership = (
    id: string,
    set_pause_dates: boolean,
    pause_from_id?: string,
    pause_to_id?: string,
    /** `ask_booked: 1` returns the bookings in that time, if there are any, instead of pausing. */
    fields?: ServerRecord,
  ) =>
    this.#manage(id, Membership.MANAGE_PAUSE_MODE, {
      set_pause_dates,
      pause_from_id,
      pause_to_id,
      ...fields,
    });
  readonly deleteClientMembership = (id: string) =>
    asRemoved(id, this.#manage(id, Membership.MANAGE_DELETE_MODE));

  /**
   * Flags are sent as bits. The fee is compared with undefined and not tested for truth, so a fee
   * of 0 is still sent, while a missing one leaves no `susp_fee` key in the request. `fields`
   * comes last and carries extras such as `ask_booked`.
   */
  readonly saveRecurringPeriod = (
    { id, deleted, skip_charge, skip_credits, susp_fee }: PeriodChange,
    fields?: ServerRecord,
  ) =>
    this.hapiSet(Membership.RECURRING_PERIOD_REQUEST, {
      membership_period_id: id,
      delete: toBit(deleted),
      skip_charge: toBit(skip_charge),
      skip_credits: toBit(skip_credits),
      ...(susp_fee !== undefined && { susp_fee }),
      ...fields,
    });
  readonly retryRecurringPeriod = (item_id: string) =>
    this.hapiSet(Membership.RETRY_CHARGE_REQUEST, { item_id });

  /**
   * The one place that puts together a management request. `fields` is spread after `mode`, so it
   * must not contain a `mode` or `membership_client_id` unless it is meant to replace them.
   */
  #manage(membership_client_id: string, mode: string, fields: ServerRecord = {}) {
    return this.hapiSet(Membership.MANAGEMENT_REQUEST, { membership_client_id, mode, ...fields });
  }
}
