import { now } from '@core/records/clock';
import { format, parse } from '@core/records/days';
import { toPeriodTitle } from '@core/records/period-title';
import { lengthText } from '@core/records/texts';
import { periodText } from '@core/ui/period-row/period-text';
import { EventConstants } from '@app/events/event.constants';
import { byField } from './card-order';
import { ClientMembershipModel } from './client-membership.model';

/** A client's membership, as shown on its card. */
export class ClientMembershipItemModel extends ClientMembershipModel {
  /** Names and descriptions of the client's additional credits. */
  declare readonly sub_name_description: Readonly<Record<string, string>>;
  /** The service's texts about linked payments and pauses, only in the list of a membership's clients. */
  declare readonly recurring_connected?: string;
  declare readonly recurring_paused?: string;
  /** Whether it is in the list of a membership's clients, where `duration` is a complete text. */
  declare readonly isViewActiveClient: boolean;
  /** Whether the cards of this list show how they are linked to payments at the gateway. */
  declare readonly isLinkedPaymentGateway: boolean;

  constructor(data: object = {}) {
    super(data);
    this.sub_name_description ??= {};
    this.recurring_paused = /^\((.*)\)$/s.exec(this.recurring_paused ?? '')?.[1] ?? this.recurring_paused;
  }

  get isSetupLinked(): boolean {
    return Boolean(this.recurring_connected?.includes('Setup'));
  }

  get isExpired(): boolean {
    return !this.unlimited_membership && Boolean(this.end_date) && parse(this.end_date).getTime() <= now();
  }

  get durationText(): string {
    if (this.isViewActiveClient) return (this.duration ?? '').replace('</br>', '');
    if (this.unlimited_membership) return EventConstants.UNLIMITED_TITLE;
    return (
      this.period_title ||
      this.duration ||
      lengthText(this.term_count, toPeriodTitle(this.term_period).toLowerCase())
    );
  }

  /** Markup with a line each for duration, start and end. */
  get durationStr(): string {
    const lines = [`Duration: ${this.durationText}`, `Start: ${format('dd MMM yyyy', this.start_date)}`];
    if (this.end_date && !this.unlimited_membership) {
      const end = `${this.isExpired ? 'Expired' : 'Expires'}: ${format('dd MMM yyyy', this.end_date)}`;
      lines.push(this.isExpired ? `<span class="danger mg-t3">${end}</span>` : end);
    }
    return lines.join('<br/>');
  }

  get warning(): string {
    const { pause_date_from: from, pause_date_to: to } = this;
    if (!to) return '';
    if (this.is_paused) return `Services will resume on ${format('dd MMMM yyyy', to)}`;
    return from ? `will be paused from ${periodText(from, to, 'dd MMMM yyyy')}` : '';
  }
}

interface ListKind {
  readonly isActive: boolean;
  /** Whether it is the list of a membership's clients, not of a client's memberships. */
  readonly isViewActiveClient?: boolean;
  readonly isDebitSuccess: boolean;
}

/** Returns the memberships in the order in which they are shown. */
export function membershipCards(
  records: unknown,
  { isActive, isViewActiveClient = false, isDebitSuccess }: ListKind,
): readonly ClientMembershipItemModel[] {
  if (!Array.isArray(records)) return [];
  const rows = records as readonly Partial<ClientMembershipModel>[];
  const isLinkedPaymentGateway = isDebitSuccess && rows.some((row) => row.clientpay_debitsuccess_schedule_id);
  const cards = rows
    .map((row) => new ClientMembershipItemModel({ ...row, isLinkedPaymentGateway, isViewActiveClient }))
    .sort(byField('created_date'));
  return isActive ? cards : cards.sort(byField('updated_date'));
}
