import { Component, input, model } from '@angular/core';
import { CountryModel } from '@core/constants/country.constants';
import { DigitMaskDirective } from '@core/ui/controls/digit-mask.directive';
import { codeBefore } from '@core/people/phone';
import type { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import type { ExtraField } from '../client-gateway-settings';

/** The fields for further client details that a provider requires. Their errors are found by field key. */
@Component({
  selector: 'app-extra-fields',
  imports: [DigitMaskDirective, FORM],
  template: `
    @for (field of extraFields(); track field.key) {
      <app-field
        [isShort]="field.isBirthDay ?? false"
        [isSelect]="hasStates(field)"
        [isRequired]="isRequired() && !field.isBirthDay"
        [hasError]="errors().has(field.key)"
      >
        <span slot="label" [innerHTML]="field.label | safe"></span>
        @if (field.isMobile) {
          @if (codeBefore(field.value, dialCode()); as code) {
            <span class="dial">{{ code }}</span>
          }
          <input
            autocomplete="tel-national"
            [digitMask]="mobileMask()"
            [ngModel]="field.value"
            (ngModelChange)="set(field, $event)"
          />
        } @else if (field.isBirthDay) {
          <app-date-control [model]="field.value" (modelChange)="set(field, $event)" />
        } @else if (hasStates(field)) {
          <select [ngModel]="field.value ?? ''" (ngModelChange)="set(field, $event)">
            @if (!states.includes(field.value ?? '')) {
              <option [value]="field.value ?? ''">{{ field.value || 'Choose State' }}</option>
            }
            @for (state of states; track state) {
              <option [value]="state">{{ state }}</option>
            }
          </select>
        } @else {
          <input [ngModel]="field.value" (ngModelChange)="set(field, $event)" />
        }
        @if (field.isMobile && mobileNote()) {
          <p slot="under" class="form-note">{{ mobileNote() }}</p>
        }
      </app-field>
    }
  `,
  styles: `
    .dial {
      flex: none;
      color: var(--text-2);
      font-size: 17px;
    }
  `,
})
export class ExtraFieldsComponent {
  readonly extraFields = model.required<readonly ExtraField[]>();
  readonly errors = input.required<FieldErrors>();
  readonly isRequired = input(false);
  readonly isUsa = input(false);
  readonly mobileMask = input.required<string>();
  readonly mobileNote = input('');
  /** Shown in front of the mobile number, which is entered without it. */
  readonly dialCode = input<string>();
  protected readonly codeBefore = codeBefore;
  protected readonly states = CountryModel.USA_STATES;

  protected hasStates(field: ExtraField): boolean {
    return this.isUsa() && Boolean(field.isState);
  }

  protected set({ key }: ExtraField, value: unknown): void {
    this.extraFields.update((fields) =>
      fields.map((field) => (field.key === key ? { ...field, value: value as string | null } : field)),
    );
  }
}
