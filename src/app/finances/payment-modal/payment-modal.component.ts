/*
 * Shows a payment in a form inside a modal and tells the opener what became of it. The child form
 * does the saving and the actions service the removing, and both paths end in `#close`, which
 * dismisses the modal with the change. A falsy result from either leaves the modal open with the
 * form as it was.
 */
import { Component, computed, inject, input, linkedSignal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline, trashOutline } from 'ionicons/icons';
import { injectModal } from '@core/feedback/modal.service';
import { SafePipe } from '@core/pipes/safe.pipe';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { MoneyChange } from '../money-change';
import { PaymentActions } from '../payment-actions.service';
import { PaymentModel } from '../payment.model';
import { PaymentFormComponent } from './payment-form.component';

addIcons({ alertCircleOutline, trashOutline });

/** Adds, edits or removes a payment, recorded by hand or taken from the stored payment method. */
@Component({
  selector: 'app-payment-modal',
  imports: [IonIcon, ModalFrameComponent, PaymentFormComponent, SafePipe, SaveFooterComponent],
  templateUrl: './payment-modal.component.html',
  styleUrl: './payment-modal.component.css',
})
export class PaymentModal {
  readonly #actions = inject(PaymentActions);
  readonly handle = injectModal<MoneyChange>();

  /** The payment to edit, or the initial values of a new one, such as client, amount and notes. */
  readonly _payment = input(new PaymentModel());
  readonly allowSelectClient = input(true);
  readonly options = input<{ readonly maxAmount?: number }>({});
  /** Markup shown above the form. */
  readonly warning = input('');

  /**
   * A writable copy of the payment's client: it can be changed here without touching the input,
   * and starts again from the payment if a new one is passed in.
   */
  protected readonly client = linkedSignal(() => this._payment().client);
  protected readonly form = viewChild.required(PaymentFormComponent);
  /**
   * A new payment has no id, so there is nothing to remove. A stored one of type
   * 'ezidebit_credit_card' can't be removed either, as its type is in `NOT_ALLOW_DELETE`.
   */
  protected readonly canRemove = computed(
    () => Boolean(this._payment().id) && !this._payment().isNotAllowDelete,
  );

  protected readonly save = async (): Promise<void> => this.#close(await this.form().save());

  protected async remove(): Promise<void> {
    const payment = this._payment();
    if (await this.#actions.remove(payment)) await this.#close({ role: 'delete', id: payment.id ?? '' });
  }

  async #close(change?: MoneyChange): Promise<void> {
    // The role goes out twice, in the change and as the dismiss role.
    if (change) await this.handle.dismiss(change, change.role);
  }
}
