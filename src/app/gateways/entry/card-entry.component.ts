import { Component, computed, input, model } from '@angular/core';
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { ImgDefaultDirective } from '@core/pipes/img-default.directive';
import { fields } from '@core/records/fields';
import { DigitMaskDirective } from '@core/ui/controls/digit-mask.directive';
import type { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { cardImage, cardType } from '../card-brand';
import { type CardDetails, MONTHS, expiryYears } from './card-details';

/** The fields of a card. */
@Component({
  selector: 'app-card-entry',
  imports: [FORM, DigitMaskDirective, ImgDefaultDirective],
  template: `
    <app-field label="Name on card" [isRequired]="isRequired()" [hasError]="errors().has('name')">
      <input autocomplete="cc-name" autocapitalize="words" [(ngModel)]="entry.name" />
    </app-field>
    <app-field label="Card number" [isRequired]="isRequired()" [hasError]="errors().has('number')">
      <span class="number">
        <input
          digitMask="0000 0000 0000 0000 0000"
          placeholder="0000 0000 0000 0000"
          autocomplete="cc-number"
          [(ngModel)]="entry.number"
        />
        <img alt="" [src]="picture()" [default]="defaultPicture" />
      </span>
    </app-field>
    <div class="field-pair">
      <app-field label="Expiration date" [isSelect]="true" [hasError]="errors().has('expiryMonth')">
        <select autocomplete="cc-exp-month" [(ngModel)]="entry.expiryMonth">
          @for (month of months; track month.value) {
            <option [value]="month.value">{{ month.title }}</option>
          }
        </select>
      </app-field>
      <app-field label="Year" [isSelect]="true" [hasError]="errors().has('expiryYear')">
        <select autocomplete="cc-exp-year" [(ngModel)]="entry.expiryYear">
          @for (year of years; track year) {
            <option [value]="year">{{ year }}</option>
          }
        </select>
      </app-field>
    </div>
  `,
  styles: `
    /* With large text, the number takes up the whole row and the picture moves below. */
    .number {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      gap: 8px;
      align-items: center;
      justify-content: flex-end;
    }

    .number input {
      flex: 1 0 auto;
      max-width: 100%;
      font-size: min(17px, 4.5vw);
      field-sizing: content;
    }

    img {
      flex: none;
      width: 40px;
      height: 26px;
      margin-block: -2px;
    }
  `,
})
export class CardEntryComponent {
  readonly card = model.required<CardDetails>();
  readonly errors = input.required<FieldErrors>();
  /** Marks the fields as required. */
  readonly isRequired = input(false);

  protected readonly entry = fields(this.card);
  protected readonly months = MONTHS;
  protected readonly years = expiryYears();
  protected readonly defaultPicture = PaymentGatewayConstants.DEFAULT_CARD_ICON;
  protected readonly picture = computed(() => {
    const brand = cardType(this.card().number);
    return brand ? cardImage(brand) : this.defaultPicture;
  });
}
