import { Component, ElementRef, afterNextRender, computed, contentChild, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircle, chevronExpand, helpCircleOutline, lockClosedOutline } from '../first-icons';
import { AmountControl } from '../controls/amount-control';
import { HelpTipDirective } from '../help-tip/help-tip.directive';
import { markControls } from './mark-controls';

addIcons({ alertCircle, chevronExpand, helpCircleOutline, lockClosedOutline });

/**
 * A row of a form: a label and, as its content, the control. By default the control is below the label. For short
 * values, such as numbers, choices and switches, use `isShort`: the control is then to the right.
 *
 * For a label with bold words, use `slot="label"`: its other words are then paler. `slot="under"` is for a note below.
 * The class `hanging` connects the row to the one above it.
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
  /** Shows the icon of a list to choose from. */
  readonly isSelect = input(false);
  /** Shows a lock: the value is plain text that can't be changed. */
  readonly isLocked = input(false);
  readonly help = input('');
  readonly hasError = input(false);

  protected readonly amount = contentChild(AmountControl);
  protected readonly isWrong = computed(() => this.hasError() || Boolean(this.amount()?.isInvalid()));

  constructor() {
    markControls(this.isWrong, 'label');
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    // Fields for names, addresses and codes have this attribute. Phones would correct them like sentences.
    afterNextRender(() =>
      nativeElement.querySelector('input[autocapitalize]')?.setAttribute('autocorrect', 'off'),
    );
  }
}
