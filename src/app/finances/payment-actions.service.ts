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

addIcons({ arrowUndoOutline, createOutline, downloadOutline, mailOutline, trashOutline });

/** What the list does that shows the payment. */
interface Followers {
  readonly edit: () => unknown;
  readonly refunded: () => unknown;
  readonly removed: () => unknown;
  readonly isHideReceipt?: boolean;
  /** The row's own id, for what is removed at Ezidebit. */
  readonly ezidebitId?: string;
}

/** What can be done with a payment, wherever it shows: each asks first, and resolves to whether it was done. */
@Injectable({ providedIn: 'root' })
export class PaymentActions {
  readonly #business = inject(BusinessService);
  readonly #download = inject(DownloadService);
  readonly #finances = inject(FinancesService);
  readonly #payments = inject(PaymentService);
  readonly #price = inject(PricePipe);
  readonly #writes = inject(WriteService);

  /** Whether the user may take payments, and change, refund and remove them. */
  get isAllowed(): boolean {
    return this.#business.trainerAllowed(TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION);
  }

  /** The menu of a payment's row. */
  menu(payment: PaymentModel, followers: Followers): readonly MenuAction[] {
    const { isAllowed } = this;
    const { edit, refunded, removed, isHideReceipt, ezidebitId } = followers;
    const after = async (done: Promise<boolean>, follow: () => unknown) => (await done) && follow();
    return [
      {
        text: `Email receipt to ${payment.client?.shownName ?? ''} (PDF)`,
        icon: 'mail-outline',
        isShown: !isHideReceipt,
        act: () => this.emailReceipt(payment),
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
        act: () => after(this.refund(payment), refunded),
      },
      {
        text: 'Remove',
        icon: 'trash-outline',
        isDanger: true,
        isShown: isAllowed && (Boolean(ezidebitId) || !payment.isNotAllowDelete),
        act: () => after(this.remove(payment, ezidebitId), removed),
      },
    ];
  }

  async emailReceipt({ id, client }: PaymentModel): Promise<boolean> {
    const message = markup`Are you sure you want to email this payment receipt (PDF) to ${client?.shownName}?`;
    const sent = await this.#writes.runWrite({
      ask: { message },
      // Whatever went wrong, the same is told, unless the session is over.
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
      ignoresServiceText: true,
    });
    return Boolean(sent);
  }

  downloadReceipt({ id }: PaymentModel): Promise<void> {
    return this.#download.download(this.#payments.getPaymentFile(id), true);
  }

  async refund(payment: PaymentModel): Promise<boolean> {
    const name = payment.client?.shownName;
    const refunded = await this.#writes.runWrite({
      ask: {
        header: 'Refund payment',
        message: markup`Are you sure you want to refund <b>${this.#price.transform(payment.refundableAmount)}</b> to ${name}'s Card?`,
      },
      send: (answers) => this.#finances.refundPayment(payment, { end_sold: 'ask', ...answers }),
      questionIn: (after: AfterRefund) => refundQuestion(after, name),
      ok: payment.refunded
        ? 'The rest of the payment has been refunded'
        : 'Full payment amount has been refunded successfully',
    });
    return this.#tell(refunded);
  }

  async remove(payment: PaymentModel, ezidebitId?: string): Promise<boolean> {
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Remove payment',
        message:
          payment.isStripePayment && !payment.refunded
            ? "Warning: if you remove this Stripe payment, it will not be refunded on Stripe's side. <br/> Are you sure you want to continue?"
            : 'Are you sure you want to remove this payment?',
      },
      send: () =>
        ezidebitId ? this.#finances.deleteEziPayment(ezidebitId) : this.#finances.deletePayment(payment.id),
      rule: 'result',
      ok: 'Payment has been removed!',
    });
    return this.#tell(removed);
  }

  async removeCharge(id: string | null | undefined, ask: Question): Promise<boolean> {
    const removed = await this.#writes.runWrite({
      ask,
      send: () => this.#finances.deleteClientCharge(id),
      rule: 'result',
      ok: 'Client charge has been removed!',
    });
    return this.#tell(removed);
  }

  #tell(done: object | null): boolean {
    if (done) this.#finances.markChanged();
    return Boolean(done);
  }
}
