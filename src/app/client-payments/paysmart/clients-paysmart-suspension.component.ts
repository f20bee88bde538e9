/*
 * A modal form around a single `suspension` signal: the controls write to it through `entry`, and
 * the template reads it to decide which fields to show. Saving checks the dates, sends the values
 * and closes the modal with a result that makes the opener reload. If the dates are wrong or the
 * request fails, the modal stays open with what was entered.
 */
import { Component, inject, input, signal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { FEE_FREQUENCIES, findSuspensionErrors, newSuspension } from './suspension';

/** Suspends a client's Paysmart payments, for some time or until they are resumed. */
@Component({
  selector: 'app-clients-paysmart-suspension-component',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Create suspension">
      <app-switch-field label="Unlimited suspension" [(isOn)]="entry.is_unlimited_suspension" />
      <app-field
        label="Suspension start date"
        [isShort]="true"
        [hasError]="errors.has('suspension_start_date')"
      >
        <app-date-control [(model)]="entry.suspension_start_date" />
      </app-field>
      @if (!suspension().is_unlimited_suspension) {
        <app-field
          label="Suspension end date"
          [isShort]="true"
          [hasError]="errors.has('suspension_end_date')"
        >
          <app-date-control [(model)]="entry.suspension_end_date" />
        </app-field>
      }
      <app-switch-field label="Add suspension fee" [(isOn)]="entry.show_suspension_fee" />
      @if (suspension().show_suspension_fee) {
        <app-field label="Suspension fee (optional)" [isShort]="true">
          <app-number-control
            decimal="true"
            [canBeEmpty]="true"
            [prefix]="currencySign()"
            [(model)]="entry.suspension_fee"
          />
        </app-field>
        <app-field label="Suspension fee frequency (optional)" [isShort]="true" [isSelect]="true">
          <select [(ngModel)]="entry.suspension_fee_frequency">
            <option value="">Choose frequency</option>
            @for (frequency of frequencies; track frequency.key) {
              <option [value]="frequency.key">{{ frequency.title }}</option>
            }
          </select>
        </app-field>
      }
      <app-save-footer slot="foot" text="Create suspension" [save]="save" />
    </app-modal-frame>
  `,
})
export class ClientsPaysmartSuspensionComponent {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #writes = inject(WriteService);

  /**
   * Both flags can only be true, so this result can't describe a failure. Closing after anything
   * but a created suspension must not pass it.
   */
  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: true }>();
  readonly clientId = input.required<string>();

  protected readonly frequencies = FEE_FREQUENCIES;
  protected readonly currencySign = inject(StateService).globalState.currencySign;
  /**
   * Created anew for each modal, so nothing is left over from an earlier one. It starts as a
   * limited suspension without dates and with the fee fields hidden.
   */
  protected readonly suspension = signal(newSuspension());
  protected readonly entry = fields(this.suspension);
  /**
   * Given as a function, so that a check uses the current entry and the current day. If today is
   * 2026-12-23, a start on that day is an error and 2026-12-24 is accepted.
   */
  protected readonly errors = new FieldErrors(() => findSuspensionErrors(this.suspension(), toDay(now())));

  /**
   * An arrow function in a field, because the template passes it to the footer as a value. As an
   * ordinary method it would lose `this` when called from there.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    // One snapshot is taken after the check, so the values that are sent are the ones that were
    // checked.
    const suspension = this.suspension();
    const created = await this.#writes.runWrite({
      // The client and the fee follow the spread so that they win over it. An emptied fee is null
      // and is sent as 0, while 12.5 stays 12.5. Switching a field off only hides it: an end date
      // entered before choosing "unlimited" is still sent, next to the flag.
      send: () =>
        this.#gateways.savePaysmartSuspension({
          ...suspension,
          client_id: this.clientId(),
          suspension_fee: suspension.suspension_fee ?? 0,
        }),
      ok: 'Suspension has been created successfully',
      refused: 'Unable to create suspension',
    });
    // Dismissed only after success, as the opener takes the result as a sign that the client's
    // data has changed.
    if (created) await this.handle.dismiss({ dismissed: true, isChanges: true });
  };
}
