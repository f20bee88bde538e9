/*
 * Offers the actions for a payment and runs those that need a question through `WriteService`,
 * which is given the question, the request and the texts for the outcome. `menu` turns the methods
 * into entries and updates the caller's list only after a refund or removal has succeeded. Refunds
 * and removals, including those of charges, end in `#markIfDone`, which marks the client's summary
 * as stale. Emailing a receipt skips that step, as it changes no totals.
 */
import type { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { arrowUndoOutline, createOutline, downloadOutline, mailOutline, trashOutline } from 'ionicons/icons';
import { EMPTY, catchError, of } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { WriteService } from '@core/data/write.service';
import { DownloadService } from '@core/device/download.service';
import type { Question } from '@core/feedback/alert.service';
import { BusinessService } from '@core/people/business.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { markup } from '@core/records/markup';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import { FinancesService } from './finances.service';
import { PaymentService } from './payment.service';
import { type AfterRefund, refundQuestion } from './refund-question';
import type { PaymentModel } from './payment.model';

// Ionicons finds these icons by name, so an icon used in `menu` has to be registered:
// `mailOutline` provides 'mail-outline'.
addIcons({ arrowUndoOutline, createOutline, downloadOutline, mailOutline, trashOutline });

/** The providers that keep the money if a payment is removed without a refund, by payment type. */
const PROVIDERS = new Map([
  ['stripe', 'Stripe'],
  ['gocardless', 'GoCardless'],
  ['paypal', 'PayPal'],
]);

/** The callbacks update the list that shows the payment. */
interface MenuOptions {
  readonly edit: () => unknown;
  readonly refunded: () => unknown;
  readonly removed: () => unknown;
  readonly isHideReceipt?: boolean;
  /** The transaction's id, if the payment has to be removed at Ezidebit. */
  readonly ezidebitId?: string;
}

/**
 * The actions for payments. All but the download ask first, and resolve to whether they were done. `onRefused` is
 * called if the service refuses.
 */
@Injectable({ providedIn: 'root' })
export class PaymentActions {
  readonly #business = inject(BusinessService);
  readonly #download = inject(DownloadService);
  readonly #finances = inject(FinancesService);
  readonly #payments = inject(PaymentService);
  readonly #price = inject(PricePipe);
  readonly #writes = inject(WriteService);

  /** Whether the user can add, edit, refund and remove payments. */
  get isAllowed(): boolean {
    return this.#business.trainerAllowed(TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION);
  }

  /**
   * Returns all five entries every time and marks with `isShown` which of them apply, so whoever
   * displays them has to respect that flag. Without the permission, only the receipt entries can
   * be shown.
   */
  menu(payment: PaymentModel, options: MenuOptions): readonly MenuAction[] {
    const { isAllowed } = this;
    const { edit, refunded, removed, isHideReceipt, ezidebitId } = options;
    // The action has already started when its promise is passed in. The callback runs only if that
    // promise resolves to true, so the list stays unchanged after a refusal or a declined
    // question.
    const after = async (done: Promise<boolean>, update: () => unknown) => (await done) && update();
    return [
      {
        text: `Email receipt to ${payment.client?.shownName ?? ''} (PDF)`,
        icon: 'mail-outline',
        isShown: !isHideReceipt,
        // The menu's `reopen` is passed on as `onRefused`, so it runs if the service refuses.
        // Refund and Remove do the same.
        act: (reopen) => this.emailReceipt(payment, reopen),
      },
      {
        text: 'Download receipt (PDF)',
        icon: 'download-outline',
        isShown: !isHideReceipt,
        act: () => this.downloadReceipt(payment),
      },
      { text: 'Edit', icon: 'create-outline', isShown: isAllowed && !payment.isNotAllowEdit, act: edit },
      {
        text: 'Refund',
        icon: 'arrow-undo-outline',
        isShown: isAllowed && payment.isRefundable,
        act: (reopen) => after(this.refund(payment, reopen), refunded),
      },
      {
        text: 'Remove',
        icon: 'trash-outline',
        isDanger: true,
        isShown: isAllowed && (Boolean(ezidebitId) || !payment.isNotAllowDelete),
        // With an `ezidebitId` this entry is shown even if the payment says it can't be deleted,
        // because `remove` then sends a different request with the transaction's id.
        act: (reopen) => after(this.remove(payment, ezidebitId, reopen), removed),
      },
    ];
  }

  async emailReceipt({ id, client }: PaymentModel, onRefused?: () => unknown): Promise<boolean> {
    const message = markup`Are you sure you want to email this payment receipt (PDF) to ${client?.shownName}?`;
    // A failed request is turned into a reply that doesn't report success. Status 401 gives no
    // reply at all. The method resolves to false in both cases.
    const sent = await this.#writes.runWrite({
      ask: { message },
      // If the request fails, show `refused` too, except when the session has ended.
      send: () =>
        this.#payments
          .sendEmail(id)
          .pipe(
            catchError(({ status }: HttpErrorResponse) =>
              status === 401 ? EMPTY : of({ message: 'email_receipt' }),
            ),
          ),
      ok: 'Receipt has been sent to client.',
      refused: 'Unable to send this receipt to client. Please try again!',
      onRefused,
    });
    return Boolean(sent);
  }

  /**
   * Asks no question and has no success to report, so `menu` needs no callback for it.
   */
  downloadReceipt({ id }: PaymentModel): Promise<void> {
    return this.#download.download(this.#payments.getPaymentFile(id), true);
  }

  /**
   * The client's name may be missing. The first question then says 'the client', and
   * `refundQuestion` gets undefined and has to word its text without a name.
   */
  async refund(payment: PaymentModel, onRefused?: () => unknown): Promise<boolean> {
    const name = payment.client?.shownName;
    const refunded = await this.#writes.runWrite({
      ask: {
        header: 'Refund payment',
        message: markup`Are you sure you want to refund <b>${this.#price.transform(payment.refundableAmount)}</b> to ${name || 'the client'}'s ${payment.type_id === 'gocardless' ? 'bank account' : 'Card'}?`,
      },
      // With 'ask' the service may answer with an `AfterRefund` instead of refunding, which
      // `questionIn` turns into a second question. The answers are spread last, so an `end_sold`
      // among them replaces 'ask' in the next request.
      send: (answers) => this.#finances.refundPayment(payment, { end_sold: 'ask', ...answers }),
      questionIn: (after: AfterRefund) => refundQuestion(after, name),
      ok: payment.refunded
        ? 'The rest of the payment has been refunded'
        : 'Full payment amount has been refunded successfully',
      onRefused,
    });
    return this.#markIfDone(refunded);
  }

  async remove(payment: PaymentModel, ezidebitId?: string, onRefused?: () => unknown): Promise<boolean> {
    // Decides which question is asked. A 'paypal' payment gives 'PayPal' and the warning, while
    // 'cash' isn't in the map and gets the plain question, as does a payment already marked as
    // refunded.
    const provider = payment.refunded ? undefined : PROVIDERS.get(payment.type_id ?? '');
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Remove payment',
        message: provider
          ? `Warning: if you remove this ${provider} payment, it will not be refunded on ${provider}'s side. <br/> Are you sure you want to continue?`
          : 'Are you sure you want to remove this payment?',
      },
      // The two requests take different ids: the transaction's for Ezidebit, the payment's own for
      // the rest.
      send: () =>
        ezidebitId ? this.#finances.deleteEziPayment(ezidebitId) : this.#finances.deletePayment(payment.id),
      rule: 'result',
      ok: 'Payment has been removed!',
      onRefused,
    });
    return this.#markIfDone(removed);
  }

  /**
   * Unlike `refund` and `remove`, this leaves the wording of the question to the caller. The rest
   * works as in `remove`.
   */
  async removeCharge(
    id: string | null | undefined,
    ask: Question,
    onRefused?: () => unknown,
  ): Promise<boolean> {
    const removed = await this.#writes.runWrite({
      ask,
      send: () => this.#finances.deleteClientCharge(id),
      rule: 'result',
      ok: 'Client charge has been removed!',
      onRefused,
    });
    return this.#markIfDone(removed);
  }

  /**
   * A null result means that nothing was done, so the summary stays valid and isn't marked for a
   * reload. The boolean is what `menu` waits for before it calls `refunded` or `removed`.
   */
  #markIfDone(done: object | null): boolean {
    if (done) this.#finances.markChanged();
    return Boolean(done);
  }
}
