import { now } from '@core/records/clock';
import { format, parse } from '@core/records/days';
import { toPeriodTitle } from '@core/records/period-title';
import { lengthText } from '@core/records/texts';
import { periodText } from '@core/ui/period-row/period-text';
import { EventConstants } from '@app/events/event.constants';
import { byField } from './card-order';
import { ClientMembershipModel } from './client-membership.model';

/** A client's membership as its card shows it. */
export class ClientMembershipItemModel extends ClientMembershipModel {
  /** Names of credits that the client has besides, with what they are for. */
  declare readonly sub_name_description: Readonly<Record<string, string>>;
  /** The service's words, in the list of who holds a membership: how it is linked, and a pause. */
  declare readonly recurring_connected?: string;
  declare readonly recurring_paused?: string;
  /** In that list, where `duration` is a whole text. */
  declare readonly isViewActiveClient: boolean;
  /** Whether the cards of this list say how they are linked to payments at the gateway. */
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

  /** Markup: duration, start and end, a line each. */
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
  /** The list of who holds one membership, not that of one client. */
  readonly isViewActiveClient?: boolean;
  readonly isDebitSuccess: boolean;
}

/** The memberships in the order in which they show. */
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
