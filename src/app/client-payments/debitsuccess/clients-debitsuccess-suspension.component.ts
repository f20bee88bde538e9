/*
 * Builds a suspension of a client's Debitsuccess payments from one signal that holds the whole
 * form. `choose` keeps the two kinds of suspension apart, the other fields write through `entry`,
 * and `save` checks the values and sends them. The request carries the number of payment cycles
 * only for a suspension of that kind. A successful save closes the modal with a result on which
 * the opener reloads the record and marks totals as outdated.
 */
import { Component, inject, input, signal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { now } from '@core/records/clock';
import { format, toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { FEE_FREQUENCIES, suspensionErrors, newSuspension } from './debit-schedules';

/** Suspends a client's Debitsuccess payments, for a number of payments or until the suspension is removed. */
@Component({
  selector: 'app-clients-debitsuccess-suspension-component',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Create suspension">
      <h2 class="heading">Suspension type</h2>
      <app-switch-field
        label="Suspend account from this date (indefinite)"
        [isOn]="suspension().indefinite"
        (isOnChange)="choose('indefinite', $event)"
      />
      <app-switch-field
        label="Suspend account for a number of payment cycles"
        [isOn]="suspension().paymentCycles"
        (isOnChange)="choose('paymentCycles', $event)"
      />
      <h2 class="heading">Suspension settings</h2>
      <app-field
        label="Suspension start date"
        [isShort]="true"
        [isRequired]="true"
        [hasError]="errors.has('start')"
      >
        <app-date-control controlId="debitsuccess-suspension-date" [(model)]="entry.start" />
      </app-field>
      @if (suspension().paymentCycles) {
        <app-field
          label="Number of payment cycles"
          [isShort]="true"
          [isRequired]="true"
          [hasError]="errors.has('cycles')"
        >
          <app-number-control controlId="debitsuccess-suspension-cycles" [(model)]="entry.cycles" />
        </app-field>
      }
      <app-field label="Suspension fee (optional)" [isShort]="true">
        <app-number-control
          controlId="debitsuccess-suspension-fee"
          decimal="true"
          [canBeEmpty]="true"
          [prefix]="currencySign()"
          [(model)]="entry.fee"
        />
      </app-field>
      <app-field label="Suspension fee frequency (optional)" [isShort]="true" [isSelect]="true">
        <select [(ngModel)]="entry.feeFrequency">
          <option value="">Choose frequency</option>
          @for (frequency of frequencies; track frequency.key) {
            <option [value]="frequency.key">{{ frequency.title }}</option>
          }
        </select>
      </app-field>
      <app-save-footer slot="foot" text="Save" [save]="save" />
    </app-modal-frame>
  `,
})
export class ClientsDebitsuccessSuspensionComponent {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: true }>();
  readonly client = input.required<ClientModel>();

  protected readonly frequencies = FEE_FREQUENCIES;
  protected readonly currencySign = inject(StateService).globalState.currencySign;
  /**
   * The template reads the switches from this signal and binds the other fields through `entry`,
   * which works on the same signal, so both show the same state.
   */
  protected readonly suspension = signal(newSuspension());
  protected readonly entry = fields(this.suspension);
  /**
   * Evaluated against today's date at the time of the check, so a form left open past midnight is
   * judged by the new day.
   */
  protected readonly errors = new FieldErrors(() => suspensionErrors(this.suspension(), toDay(now())));

  /** At most one of the two is on. */
  protected choose(type: 'indefinite' | 'paymentCycles', isOn: boolean): void {
    const other = type === 'indefinite' ? 'paymentCycles' : 'indefinite';
    // Switching one on also switches the other off: with `indefinite` on, `choose('paymentCycles',
    // true)` gives `paymentCycles` true and `indefinite` false. Switching one off spreads `false`,
    // which adds nothing, so the other keeps its value and both can be off.
    this.suspension.update((current) => ({ ...current, [type]: isOn, ...(isOn && { [other]: false }) }));
  }

  /**
   * An arrow function, so that the save footer can call it on its own.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const { start, paymentCycles, cycles, fee, feeFrequency } = this.suspension();
    const created = await this.#writes.runWrite({
      // For 3 payment cycles the request contains mode 1 and the number 3. Otherwise both fields
      // are left out, even if a number was typed before the switch was turned off, and
      // `indefinite` itself is not sent. An empty fee becomes 0, and a frequency that was not
      // chosen goes as an empty text.
      send: () =>
        this.#gateways.saveDebitsuccessSuspension({
          client_id: this.client().id,
          EffectiveDate: format('dd MMMM yyyy', start),
          effective_date: start,
          susp_fee: fee ?? 0,
          SuspensionFeeFrequency: feeFrequency,
          ...(paymentCycles && { ds_suspension_cycle_mode: 1, NumberOfPaymentCycles: cycles }),
        }),
      rule: 'result',
      ok: 'Suspension has been created successfully',
    });
    // If the request fails, the modal stays open with the entered values.
    if (created) await this.handle.dismiss({ dismissed: true, isChanges: true });
  };
}
