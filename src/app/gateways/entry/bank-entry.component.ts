import { Component, input, model } from '@angular/core';
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { fields } from '@core/records/fields';
import { DigitMaskDirective } from '@core/ui/controls/digit-mask.directive';
import type { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import type { BankDetails, BankLayout } from './bank-details';

/** The fields of a bank account, in the format of the business's country. */
@Component({
  selector: 'app-bank-entry',
  imports: [FORM, DigitMaskDirective],
  template: `
    @switch (layout()) {
      @case ('usa') {
        <app-field label="Routing number" [isRequired]="isRequired()" [hasError]="errors().has('bsb1')">
          <input digitMask="0000 0000 0000 0000" placeholder="XXXXYYYYC" [(ngModel)]="entry.bsb1" />
        </app-field>
        <app-field
          label="Bank Account type"
          [isSelect]="true"
          [isRequired]="isRequired()"
          [hasError]="errors().has('bsb2')"
        >
          <select [(ngModel)]="entry.bsb2">
            @if (!account().bsb2) {
              <option value="">{{ chooseType() }}</option>
            }
            @for (type of types; track type.value) {
              <option [value]="type.value">{{ type.text }}</option>
            }
          </select>
        </app-field>
      }
      @case ('newZealand') {
        <app-field
          label="Account number"
          [isRequired]="isRequired()"
          [hasError]="
            errors().has('bsb1') ||
            errors().has('bsb2') ||
            errors().has('accountNo1') ||
            errors().has('accountNo2')
          "
        >
          <span class="number-parts">
            <input aria-label="Bank" digitMask="00" placeholder="XX" [(ngModel)]="entry.bsb1" />
            <i></i>
            <input aria-label="Branch" digitMask="0000" placeholder="XXXX" [(ngModel)]="entry.bsb2" />
            <i></i>
            <input
              aria-label="Account"
              digitMask="0000000"
              placeholder="XXXXXXX"
              [(ngModel)]="entry.accountNo1"
            />
            <i></i>
            <input aria-label="Suffix" digitMask="00" placeholder="XX" [(ngModel)]="entry.accountNo2" />
          </span>
        </app-field>
      }
      @default {
        <app-field
          label="BSB"
          [isRequired]="isRequired()"
          [hasError]="errors().has('bsb1') || errors().has('bsb2')"
        >
          <span class="number-parts">
            <input aria-label="BSB" digitMask="000" placeholder="123" [(ngModel)]="entry.bsb1" />
            <i></i>
            <input aria-label="BSB, second half" digitMask="000" placeholder="456" [(ngModel)]="entry.bsb2" />
          </span>
        </app-field>
      }
    }
    @if (layout() !== 'newZealand') {
      <app-field label="Account number" [isRequired]="isRequired()" [hasError]="errors().has('accountNo')">
        <input digitMask="00000000000000000000" [(ngModel)]="entry.accountNo" />
      </app-field>
    }
    <app-field label="Account name" [isRequired]="isRequired()" [hasError]="errors().has('accountName')">
      <input autocapitalize="words" [(ngModel)]="entry.accountName" />
    </app-field>
  `,
  styleUrl: './number-parts.css',
})
export class BankEntryComponent {
  readonly account = model.required<BankDetails>();
  readonly layout = input.required<BankLayout>();
  readonly errors = input.required<FieldErrors>();
  /** Marks the fields as required. */
  readonly isRequired = input(false);
  /** Placeholder in the list of account types. */
  readonly chooseType = input('Choose bank account type');

  protected readonly entry = fields(this.account);
  protected readonly types = PaymentGatewayConstants.BANK_ACCOUNT_TYPE;
}
