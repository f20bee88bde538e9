import { Component, computed, contentChild, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircle, chevronExpand, helpCircleOutline, lockClosedOutline } from '../first-icons';
import { AmountControl } from '../controls/amount-control';
import { HelpTipDirective } from '../help-tip/help-tip.directive';
import { markControls } from './mark-controls';

addIcons({ alertCircle, chevronExpand, helpCircleOutline, lockClosedOutline });

/**
 * One row of a form: the label and the control that is its content. Long values stand under their label; short ones (a
 * number, a choice, a switch) at the right of it with `isShort`. A label in parts stands in `slot="label"`: its bold words
 * come forward, the others step back. With the class `hanging` a row belongs to the one above it.
 */
@Component({
  selector: 'app-field',
  imports: [HelpTipDirective, IonIcon],
  template: `
    <label>
      <span class="label">
        <ng-content select="[slot=label]" />{{ label() }}
        @if (isRequired()) {
          <span class="star">*</span>
        }
        @if (help()) {
          <ion-icon name="help-circle-outline" [helpTip]="help()" />
        }
      </span>
      <span class="control">
        <ng-content />
        @if (isLocked()) {
          <ion-icon class="lock" name="lock-closed-outline" aria-label="Locked" />
        } @else if (isSelect()) {
          <ion-icon class="choose" name="chevron-expand" />
        }
        @if (isWrong()) {
          <ion-icon class="alert" name="alert-circle" aria-label="Needs your attention" />
        }
      </span>
    </label>
    <ng-content select="[slot=under]" />
  `,
  styleUrls: ['../controls/form-line.css', './field.component.css'],
  host: {
    '[class.short]': 'isShort()',
    '[class.wrong]': 'isWrong()',
    '[class.locked]': 'isLocked()',
  },
})
export class FieldComponent {
  readonly label = input('');
  readonly isShort = input(false);
  readonly isRequired = input(false);
  /** The control is a list to choose from. */
  readonly isSelect = input(false);
  /** The value stands fast: it is plain text, with a lock where the control's sign would be. */
  readonly isLocked = input(false);
  readonly help = input('');
  readonly hasError = input(false);

  protected readonly amount = contentChild(AmountControl);
  protected readonly isWrong = computed(() => this.hasError() || Boolean(this.amount()?.isRefused()));

  constructor() {
    markControls(this.isWrong, 'label');
  }
}
