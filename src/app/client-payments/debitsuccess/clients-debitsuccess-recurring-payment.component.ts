/*
 * Collects the start, amount and frequency of a new Debitsuccess schedule, with an optional end
 * date for the one before it, and sends them as one request. The form writes through `entry` into
 * the `#schedule` signal, from which `errors` and `save` read. After a successful save the modal
 * closes with a result that makes the opener reload, and then the client's debit contract is
 * opened. A failed check or request leaves the modal open with what was entered.
 */
import { Component, inject, input, signal } from '@angular/core';
import { RepeatTypes } from '@core/constants/repeat-types';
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
import { type NewSchedule, scheduleErrors } from './debit-schedules';

const { DAY_NUM_TYPE, WEEK3_NUM_TYPE, YEARLY_NUM_TYPE, REPEAT_TYPES } = RepeatTypes;
/**
 * Leaves out three of the shared repeat types. The order matters, because the first one that
 * remains is preselected in a new schedule.
 */
const FREQUENCIES = REPEAT_TYPES.filter(
  ({ id }) => ![DAY_NUM_TYPE, WEEK3_NUM_TYPE, YEARLY_NUM_TYPE].includes(id),
);

/** Adds a schedule for payments that Debitsuccess collects from a client. */
@Component({
  selector: 'app-clients-debitsuccess-recurring-payment-component',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="New recurring payment">
      <app-field label="Start date" [isShort]="true" [isRequired]="true" [hasError]="errors.has('start')">
        <app-date-control controlId="debitsuccess-recurring-payment-date" [(model)]="entry.start" />
      </app-field>
      <app-field label="Amount" [isShort]="true" [isRequired]="true" [hasError]="errors.has('amount')">
        <app-number-control
          controlId="debitsuccess-recurring-payment-amount"
          decimal="true"
          [canBeEmpty]="true"
          [prefix]="currencySign()"
          [(model)]="entry.amount"
        />
      </app-field>
      <app-field label="Payment frequency" [isShort]="true" [isSelect]="true" [isRequired]="true">
        <select [(ngModel)]="entry.frequency">
          @for (frequency of frequencies; track frequency.id) {
            <option [value]="frequency.id">{{ frequency.rolloverTitle }}</option>
          }
        </select>
      </app-field>
      <app-field
        label="Existing schedule's end date"
        [isShort]="true"
        [help]="endHelp"
        [hasError]="errors.has('previousEnd')"
      >
        <app-date-control controlId="debitsuccess-recurring-payment-end-date" [(model)]="entry.previousEnd" />
      </app-field>
      <app-save-footer slot="foot" text="Save" [save]="save" />
    </app-modal-frame>
  `,
})
export class ClientsDebitsuccessRecurringPaymentComponent {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #writes = inject(WriteService);

  /**
   * The result type has a single form, which `save` passes after a schedule was added.
   * `addSchedule` in the integration component tests it for truthiness.
   */
  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: true }>();
  readonly client = input.required<ClientModel>();

  protected readonly frequencies = FREQUENCIES;
  protected readonly endHelp =
    'Use this to manually set the end date of the schedule immediately prior to the one being added.<br/>' +
    'If this is empty the end date of the previous schedule will be set to a day before the new schedule is due to start.<br/>' +
    'Schedules of memberships continue.';
  /**
   * This is the signal itself, not its value, so the template calls it and follows a change of
   * currency.
   */
  protected readonly currencySign = inject(StateService).globalState.currencySign;
  /**
   * Starts without dates and with an amount of 0. If no frequency were left after filtering, the
   * preselected one would be an empty text.
   */
  readonly #schedule = signal<NewSchedule>({
    start: null,
    amount: 0,
    frequency: FREQUENCIES[0]?.id ?? '',
    previousEnd: null,
  });
  /**
   * Gives the template properties to bind to in both directions, while the values stay together in
   * one signal.
   */
  protected readonly entry = fields(this.#schedule);
  /**
   * Passed as a function, so that a check uses the current entry and today's date instead of those
   * from when the modal was opened. The template looks errors up as `start`, `amount` and
   * `previousEnd`, so `scheduleErrors` must use the same keys.
   */
  protected readonly errors = new FieldErrors(() => scheduleErrors(this.#schedule(), toDay(now())));

  /**
   * An arrow function, because the save footer receives it as a value and calls it without this
   * component.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    // Kept in a constant because it is needed again after the modal has closed.
    const client = this.client();
    const { start, amount, frequency, previousEnd } = this.#schedule();
    const added = await this.#writes.runWrite({
      adds: 'recurring payment',
      // Dates are sent twice, as the day itself and as text for the matching picker field: 5 March
      // 2024 becomes "05 March 2024". Without an end date for the previous schedule, the picker
      // field is null and the other one an empty text.
      send: () =>
        this.#gateways.saveDebitsuccessRecurringPayment({
          client_id: client.id,
          MinimumEffectiveDatePicker: format('dd MMMM yyyy', start),
          MinimumEffectiveDate: start,
          PreviousScheduleEndDatePicker: previousEnd ? format('dd MMMM yyyy', previousEnd) : null,
          PreviousScheduleEndDate: previousEnd ?? '',
          Installment: amount,
          PaymentFrequency: frequency,
        }),
      ok: 'Recurring payment added',
    });
    if (!added) return;
    // Closing is awaited first, so the contract does not open while this modal is still on top.
    await this.handle.dismiss({ dismissed: true, isChanges: true });
    // Not awaited: the save is complete at this point, and the footer need not wait for the
    // contract.
    void this.#gateways.openDebitContract(client);
  };
}
