/*
 * Renders a labelled button with the plan's name, or the placeholder in a lighter style while
 * there is none. It keeps no state: the parent passes in the name and the error flag, and reacts
 * to choose by opening a selection and passing down the new name.
 */
import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronDown } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { FieldValueDirective } from '@core/ui/field/field-value.directive';
import { FieldComponent } from '@core/ui/field/field.component';

// Registers the icon under the name chevron-down, by which the template refers to it.
addIcons({ chevronDown });

/** A form field that shows the selected plan. Tapping it opens the selection. */
@Component({
  selector: 'app-chosen-plan',
  imports: [FieldComponent, FieldValueDirective, IonIcon, PlainDirective],
  template: `
    <app-field [label]="label()" [hasError]="hasError()">
      <button type="button" (click)="choose.emit()">
        <b appFieldValue [class.none]="!name()" [plain]="name() || placeholder()"></b>
        <ion-icon name="chevron-down" aria-hidden="true" />
      </button>
    </app-field>
  `,
  styles: `
    button {
      display: flex;
      flex: 1;
      align-items: center;
      justify-content: space-between;
      gap: 8px;
      min-width: 0;
      min-height: 28px;
      font-size: 17px;
      line-height: 24px;
      text-align: left;
      overflow-wrap: anywhere;
    }

    .none {
      color: var(--text-2);
      font-weight: 400;
    }

    ion-icon {
      flex: none;
      color: var(--icon);
      font-size: 20px;
    }
  `,
})
export class ChosenPlanComponent {
  readonly label = input.required<string>();
  /**
   * Undefined and an empty string both count as no plan, so either one shows the placeholder.
   */
  readonly name = input<string>();
  /** Shown until a plan is selected. */
  readonly placeholder = input.required<string>();
  readonly hasError = input(false);
  /**
   * Carries no value, since the parent already knows the current plan.
   */
  readonly choose = output<void>();
}
