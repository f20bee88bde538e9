import { Component, computed, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { PlainDirective } from '@core/pipes/plain.directive';
import { FieldComponent } from './field.component';

/** A form row to choose one record from a list, such as a category. */
@Component({
  selector: 'app-choice-field',
  imports: [FieldComponent, FormsModule, PlainDirective],
  template: `
    <app-field
      [label]="label()"
      [help]="help()"
      [isShort]="true"
      [isSelect]="true"
      [isRequired]="isRequired()"
      [hasError]="hasError()"
    >
      <select [(ngModel)]="chosen">
        @if (none()) {
          <option value="">{{ none() }}</option>
        }
        @if (isOpen()) {
          <option hidden [ngValue]="chosen()">Please choose</option>
        }
        @for (choice of choices(); track choice.id) {
          <option [value]="choice.id" [plain]="choice.name"></option>
        }
      </select>
    </app-field>
  `,
})
export class ChoiceFieldComponent {
  readonly label = input('');
  readonly help = input('');
  readonly isRequired = input(false);
  readonly hasError = input(false);
  readonly choices = input.required<readonly { readonly id?: string; readonly name?: string }[]>();
  /** The text for "none". Without it, the user has to choose something. */
  readonly none = input('');
  /** The id of the chosen record. */
  readonly chosen = model<string>();
  /** Whether nothing is chosen, or only a record that no longer exists. */
  protected readonly isOpen = computed(() => {
    const chosen = this.chosen();
    const isNone = this.none() && chosen === '';
    return this.choices().length > 0 && !isNone && !this.choices().some(({ id }) => id === chosen);
  });
}
