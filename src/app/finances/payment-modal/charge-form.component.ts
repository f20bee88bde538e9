/*
 * Edits a charge in a local form and saves it when the surrounding modal calls for it. The source
 * input fills the form, while the client lives in a separate two-way model and joins the record on
 * saving. The opened, typed and latest stored versions are all reduced to the same few fields, so
 * that the merge service compares like with like. Whether the source has a charge_id decides
 * between updating and adding.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { MergeService } from '@core/data/merge.service';
import { ClientFieldComponent } from '@core/people/client-field.component';
import type { ClientModel } from '@core/people/client.model';
import { EditedForm } from '@core/page/edited-form';
import { toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { roundMoney } from '@core/records/money';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { FinancesService } from '../finances.service';
import type { MoneyChange } from '../money-change';
import { TransactionModel } from '../transaction.model';

/** The fields of a charge entered by hand. The modal around it has the header and the Save button. */
@Component({
  selector: 'app-charge-form',
  imports: [FORM, ClientFieldComponent],
  template: `
    <app-client-field
      from="all"
      [(client)]="client"
      [isLocked]="!allowSelectClient()"
      [hasError]="errors.has('client')"
    />
    <app-field label="Charge date" [isShort]="true" [isRequired]="true" [hasError]="errors.has('date')">
      <app-date-control [(model)]="charge.date" />
    </app-field>
    <app-field label="Charge amount" [isShort]="true" [isRequired]="true" [hasError]="errors.has('amount')">
      <app-number-control
        class="sum"
        decimal="true"
        [canBeEmpty]="true"
        [prefix]="state.globalState.currencySign()"
        [(model)]="charge.amount"
      />
    </app-field>
    <app-field label="Charge notes">
      <textarea rows="2" maxlength="500" [(ngModel)]="charge.description"></textarea>
    </app-field>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class ChargeFormComponent {
  readonly #finances = inject(FinancesService);
  readonly #merges = inject(MergeService);
  protected readonly state = inject(StateService);

  readonly source = input.required<TransactionModel>();
  readonly client = model<ClientModel | null>();
  readonly allowSelectClient = input(false);
  /** Saves the form. Its modal may then close. */
  readonly submit = input.required<() => unknown>();

  /**
   * Comparing by contentOf means that a different time on the same day, or a fraction of a cent,
   * doesn't count as an edit. That constant is declared below the class, which works because this
   * line runs when a component is created.
   */
  readonly edited = new EditedForm('charge', {
    // The input is read inside a function because a required input has no value yet while the
    // fields are initialized. The same goes for submit below.
    opened: () => this.source(),
    comparedValues: contentOf,
    save: () => this.submit()(),
  });
  readonly #record = this.edited.form;
  protected readonly charge = fields(this.#record);
  /**
   * An empty amount counts as 0. Rounding comes before the check, so 0.004 becomes 0 and is
   * rejected.
   */
  readonly #amount = computed(() => roundMoney(Number(this.#record().amount ?? 0)));
  protected readonly errors = new FieldErrors(() => ({
    client: !this.client()?.id && 'Please choose a client!',
    date: !toDay(this.#record().date),
    amount: !(this.#amount() > 0),
  }));

  /** Returns undefined if the charge wasn't saved. The user has been told why, and the form stays open. */
  async save(): Promise<MoneyChange | undefined> {
    // Invalid fields end the save here, before anything is read or sent.
    if (!this.errors.check()) return undefined;
    const source = this.source();
    const { charge_id } = source;
    // The client comes from the model, as the form's own client_id isn't updated when another
    // client is chosen. For a new charge, read is false, as there is no stored version to compare
    // with.
    const saved = await this.#merges.save({
      form: this.edited,
      opened: contentOf(source),
      typed: { ...contentOf(this.#record()), client_id: this.client()?.id },
      read: Boolean(charge_id) && (async () => contentOf(await this.#finances.getLatestCharge(source))),
      // The content to send has no charge_id, so it is added back here. For a new charge it stays
      // undefined.
      send: (charge) => this.#finances.saveClientCharge(new TransactionModel({ ...charge, charge_id })),
      names: { date: 'Charge date', amount: 'Charge amount', description: 'Charge notes' },
      adds: charge_id ? undefined : `charge for ${this.client()?.shownName}`,
      ok: charge_id ? 'Client charge has been updated!' : 'New client charge has been created!',
    });
    if (!saved) return undefined;
    this.#finances.markChanged();
    // A new charge gets its id from the reply: a success value of 12 gives { role: 'added', id:
    // '12' }.
    return { role: charge_id ? 'updated' : 'added', id: String(charge_id ?? saved.payload['success']) };
  }
}

/** The stored fields of a charge, with a date instead of a time and the amount rounded to cents. */
const contentOf = ({ client_id, date, amount, description }: TransactionModel) => ({
  client_id,
  date: toDay(date),
  amount: roundMoney(Number(amount ?? 0)),
  description,
});
