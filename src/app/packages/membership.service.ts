/*
 * Puts the questions to the user before a client's membership is cancelled, resumed or unlinked
 * from its payments, then sends the request and tells the caller whether it went through. What the
 * server knows about a membership is fetched with factsOf, and warningOf and chargedNote turn it
 * into text, where an empty text means that there is nothing to warn about. Changes are sent
 * through runWrite, and the methods that ask turn its null into false. The requests themselves and
 * the shared state are inherited from MembershipRequests.
 */
import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { findIn } from '@core/data/merge.service';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { BusinessService } from '@core/people/business.service';
import { clientsState } from '@core/people/client-list.state';
import { ClientModel } from '@core/people/client.model';
import { toBoolean } from '@core/records/base-model-helpers';
import { now } from '@core/records/clock';
import { format, parse } from '@core/records/days';
import { markup } from '@core/records/markup';
import { ClientMembershipModel } from './client-membership.model';
import { MembershipPeriodModel } from './membership-period.model';
import { MembershipRequests } from './membership-requests';
import { unpaidBookingsNote } from './kept-bookings';

/**
 * Button texts of a question. The checks compare the answer with the key `yes`, not with the text
 * shown, so the wording can change freely.
 */
const ACCEPT = { yes: 'Accept', no: 'Close' };

/**
 * Joins the first question of onCancel if the membership has a recurring payment id.
 */
const CANCEL_PAYMENTS =
  '<br/> <br/><span class="text-danger">Note: All payments that are processed will not be automatically cancelled. ' +
  'You need to contact the payment provider to cancel/refund the payment</span>';
/**
 * Ends the first question of onCancel in every case, with or without linked payments.
 */
const CANCEL_CHARGES =
  '<br/> <br/> <b>Note: if you also want to remove the related charges already applied to the client, ' +
  "you'll then have to remove the membership from within the 'History' tab</b>";
/**
 * Replaces the text of warningOf in the second question if the membership is linked and the
 * business includes Paysmart. Without a warning it isn't shown either.
 */
const CANCEL_PAYSMART =
  "Cancelling this membership will not make any changes on the client's current active Paysmart Payments. " +
  "<p>&nbsp;</p><p>Please note that since this membership isn't connected to the recurring payment, " +
  'cancelling this membership will also need to be applied on the payment schedule separately.</p>';

/** Requests about memberships, and the questions before a client's membership is changed. */
@Injectable({ providedIn: 'root' })
export class MembershipService extends MembershipRequests {
  readonly #alert = inject(AlertService);
  readonly #business = inject(BusinessService);
  readonly #loader = inject(LoaderService);
  readonly #writes = inject(WriteService);

  /**
   * Looks the membership up by id in the list of its client. The other fields of the passed copy,
   * which may be outdated, are not used.
   */
  getLatest({ id, client_id }: ClientMembershipModel): Promise<ClientMembershipModel> {
    return findIn(this.getClientMemberships(client_id, true), ClientMembershipModel, id, 'membership');
  }

  /**
   * Asks whether to continue if the payment schedule has to be changed separately. `costNote` is a
   * sentence with the new cost.
   */
  async openWaringBeforeSave(membershipId: string, action: string, costNote = ''): Promise<boolean> {
    const warning = warningOf(await this.factsOf(membershipId), action);
    // Dropping empty parts keeps a missing cost note from leaving blank lines above the warning.
    const message = [costNote, warning].filter(Boolean).join('<br/><br/>');
    // Without a warning the result is true and nobody is asked, even if there is a cost note. With
    // one, any answer but yes means no.
    return !warning || (await this.#alert.ask({ header: 'Warning!', message, ...ACCEPT })) === 'yes';
  }

  /**
   * Changes a payment period. Always reloads the balance, as a change may be saved even if the reply is lost.
   */
  async changePeriod(write: Write): Promise<ServerRecord | null> {
    try {
      // The await is needed: with a bare return of the promise, the finally block would run before
      // the write has settled. The caller's fields are spread last, so they can override the
      // default.
      return await this.#writes.runWrite({ ignoresServiceText: true, ...write });
    } finally {
      // Runs after an error too, which still reaches the caller.
      this.state.markMoneyChanged();
    }
  }

  /** Asks first. Returns whether the membership was cancelled. */
  async onCancel(membership: ClientMembershipModel): Promise<boolean> {
    const header = 'Cancel membership';
    const payments = membership.clientpay_recurring_payment_id ? CANCEL_PAYMENTS : '';
    const { client_name } = membership;
    const whose = client_name ? markup` for <b>${client_name}</b>` : '';
    const question = `Are you sure you want to cancel this membership${whose} and move it to history? This can't be undone.`;
    // Fetched before the first question, whose text needs the charged day and the bookings, and
    // used again for the warning below.
    const facts = await this.factsOf(membership.id);
    const message = `${question}${chargedNote(facts)}${unpaidBookingsNote(facts.booked)}${payments}${CANCEL_CHARGES}`;
    if ((await this.#alert.ask({ header, message, ...ACCEPT })) !== 'yes') return false;

    const warning = warningOf(facts, 'cancelling this membership');
    const isPaysmart = membership.clientpay_connected && this.#business.isIncludePaysmart();
    // The second question is added only if the payments have to be changed separately. Otherwise
    // `ask` is undefined and the first answer is enough.
    const cancelled = await this.#writes.runWrite({
      ask: warning ? { header, message: isPaysmart ? CANCEL_PAYSMART : warning, ...ACCEPT } : undefined,
      send: () => this.cancelClientMembership(membership.id),
      ok: 'Membership has been successfully cancelled',
      refused: 'Unable to cancel membership',
    });
    return cancelled !== null;
  }

  /** Asks first. Returns whether the membership was resumed. */
  async onResume({ id }: ClientMembershipModel, { shownName }: ClientModel): Promise<boolean> {
    const reply = await this.#loader.during(() => lastValueFrom(this.getPaymentPeriods(id)));
    // Takes the first row that starts after this moment, so the rows have to come in order of
    // their start. On 18 March, with periods from 16, 23 and 30 March, it is the one of 23 March.
    const next = rowsOf(reply)
      .map((row) => new MembershipPeriodModel(row))
      .find(({ period_start }) => parse(period_start).getTime() > now());
    // If no later period exists, the question reads "Starting from now".
    const day = next ? format('dd MMMM, yyyy', next.period_start) : 'now';
    const message = markup`Are you sure you want to resume this membership for ${shownName}? Starting from ${day}, the membership will continue as per normal.`;
    return this.#resume(id, 'Resume membership', message, 'Membership has been successfully resumed');
  }

  /** Asks first. Returns whether the scheduled pause was removed. */
  onRemovePause({ id }: ClientMembershipModel): Promise<boolean> {
    // A scheduled pause is removed with the same request that ends a running one, so just the
    // texts differ from onResume.
    const message = 'Are you sure you want to remove pause settings for this membership?';
    return this.#resume(id, 'Remove pause', message, 'Pause settings have been removed from the membership');
  }

  /**
   * Asks first. Returns whether the payments were unlinked. `linkedName` is the gateway's name on the screen.
   * With `isPaysmart`, the payments continue at Paysmart.
   */
  async onRemoveLinkedPaymentSchedule(
    { id }: ClientMembershipModel,
    client: ClientModel,
    linkedName: string,
    isPaysmart = false,
  ): Promise<boolean> {
    // Two conditions that may differ: this one is about the business and picks the request and the
    // name in the result texts, while `isPaysmart` comes from the caller and picks the question
    // and the payment method set below.
    const includesPaysmart = this.#business.isIncludePaysmart();
    const name = includesPaysmart ? 'paysmart' : linkedName;
    const message = isPaysmart
      ? 'Removing the Paysmart linked recurring payments with this membership will ' +
        "not make any changes on the client's current active Paysmart Payments.<br/> " +
        'It will not remove the membership itself. Do you wish to proceed?'
      : `This will only remove ${linkedName} schedule linked with this membership. ` +
        'It will not remove the membership itself. Do you wish to proceed?';
    const removed = await this.#writes.runWrite({
      ask: { header: `Remove ${linkedName} payment schedule`, message },
      send: () =>
        includesPaysmart
          ? this.removeLinkedPaysmartSchedule(client.id, id)
          : this.removeLinkedPaymentSchedule(id),
      ok: `Linked ${name} payment schedule has been removed from the membership`,
      refused: `Unable to remove linked ${name} payment schedule`,
      ignoresServiceText: true,
    });
    if (!removed) return false;
    // The payments there continue, so the client keeps that payment method.
    const { currentItem } = this.state.of(clientsState);
    // Read after the write, as another client may have been opened in the meantime.
    const open = currentItem();
    const force_clientpay_type = PaymentGatewayConstants.CLIENT_PAYSMART_BANK_ACCOUNT_TYPE;
    // Another client on the screen must not get this payment method, and with none open there is
    // nothing to update.
    if (isPaysmart && open?.id === client.id)
      currentItem.set(new ClientModel({ ...open, force_clientpay_type }));
    return true;
  }

  /**
   * Shared by onResume and onRemovePause. A null from the write means that nothing was resumed.
   */
  async #resume(id: string, header: string, message: string, ok: string): Promise<boolean> {
    const resumed = await this.#writes.runWrite({
      ask: { header, message },
      send: () => this.resumeClientMembership(id),
      ok,
      refused: 'Unable to resume membership',
      ignoresServiceText: true,
    });
    return resumed !== null;
  }

  /**
   * If the request fails, this rejects, so callers stop before they ask or change anything.
   */
  async factsOf(membershipId: string): Promise<Facts> {
    return payloadOf(await this.#loader.during(() => lastValueFrom(this.getWarningBeforeEdit(membershipId))));
  }
}

/** What the user has to know before changing a membership. */
interface Facts {
  readonly need_also_change_payment_message?: unknown;
  /** The last day that it has charged for, if that is after today. */
  readonly charged_until?: string;
  /** Upcoming bookings that it won't pay for once it is cancelled, or deleted from the history. */
  readonly booked?: readonly string[];
}

/**
 * The note brings its own line breaks, so that it can be left out without a gap.
 */
const chargedNote = ({ charged_until: day }: Facts): string =>
  day
    ? `<br/><br/>It has been charged until ${format('dd MMMM, yyyy', day)}, but can't be used for new bookings once it is cancelled.`
    : '';

/** Returns "" if the payments adapt to the membership automatically. */
function warningOf({ need_also_change_payment_message: isSeparate }: Facts, action: string): string {
  // The empty text doubles as the sign for callers that no question is needed.
  if (!toBoolean(isSeparate)) return '';
  return (
    `Please note that since this membership isn't connected to the recurring payment,${action} ` +
    'will also need to be applied on the payment schedule separately.'
  );
}
