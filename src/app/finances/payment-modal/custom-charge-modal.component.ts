/*
 * Wraps the charge form in a modal of its own, for a new charge or an existing one. A charge_id on
 * the transaction switches the title to editing and adds the Remove button. Saving and removing
 * both end in the same private close method, which passes the change to whoever opened the modal.
 */
import { Component, inject, input, linkedSignal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import { injectModal } from '@core/feedback/modal.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { MoneyChange } from '../money-change';
import { PaymentActions } from '../payment-actions.service';
import { TransactionModel } from '../transaction.model';
import { ChargeFormComponent } from './charge-form.component';

// The template refers to this icon by the name trash-outline, which has to be registered before it
// can be drawn.
addIcons({ trashOutline });

/** Adds, edits or removes a charge entered by hand. */
@Component({
  selector: 'app-custom-charge-modal',
  imports: [ChargeFormComponent, IonIcon, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame
      [title]="_transaction().charge_id ? 'Edit charge' : 'Add charge'"
      [mayLeave]="form.edited.mayLeave"
    >
      @if (_transaction().charge_id) {
        <button slot="end" type="button" class="bar-button" aria-label="Remove" (click)="remove()">
          <ion-icon name="trash-outline" />
        </button>
      }
      <app-charge-form
        #form
        [source]="_transaction()"
        [(client)]="client"
        [allowSelectClient]="allowSelectClient()"
        [submit]="save"
      />
      <app-save-footer slot="foot" [disabled]="!client()" [save]="save" />
    </app-modal-frame>
  `,
})
export class CustomChargeModal {
  readonly #actions = inject(PaymentActions);
  readonly handle = injectModal<MoneyChange>();

  readonly _transaction = input(new TransactionModel());
  readonly allowSelectClient = input(false);

  /**
   * Starts with the transaction's client and can then be changed by the form. A different
   * transaction resets it.
   */
  protected readonly client = linkedSignal(() => this._transaction().client);
  protected readonly form = viewChild.required(ChargeFormComponent);

  /**
   * The form returns undefined if it wasn't saved. The close method then does nothing, so the
   * user's input stays on screen.
   */
  protected readonly save = async (): Promise<void> => this.#close(await this.form().save());

  protected async remove(): Promise<void> {
    const { charge_id } = this._transaction();
    const removed = await this.#actions.removeCharge(charge_id, {
      header: 'Delete custom charge',
      message: 'Are you sure you want to delete this custom charge?',
    });
    // Closes just when the removal went through, so that a declined or failed one leaves the
    // charge open.
    if (removed) await this.#close({ role: 'delete', id: charge_id ?? '' });
  }

  async #close(change?: MoneyChange): Promise<void> {
    if (change) await this.handle.dismiss(change, change.role);
  }
}
