import { NgTemplateOutlet } from '@angular/common';
import { Component, type TemplateRef, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { helpCircleOutline } from '../first-icons';
import { HelpTipDirective } from '../help-tip/help-tip.directive';

addIcons({ helpCircleOutline });

export interface Choice<K extends string | number = string> {
  readonly key: K;
  /** The text. Words in <b> are bold. */
  readonly title: string;
  readonly isDisabled?: boolean;
  readonly help?: string;
}

let groups = 0;

/**
 * Radio buttons, for choices that need more than a word. With `isEitherOr`, for two choices, a tap on the chosen one
 * selects the other. The template `needs` is shown below the chosen one, e.g. for a field that only this choice needs.
 * It receives the key of the choice.
 */
@Component({
  selector: 'app-radio-choices',
  imports: [HelpTipDirective, IonIcon, NgTemplateOutlet, PlainDirective],
  template: `
    @for (choice of options(); track choice.key) {
      <label class="tick-row">
        <input
          type="radio"
          [name]="name"
          [checked]="choice.key === value()"
          [disabled]="choice.isDisabled"
          (click)="tap(choice.key)"
        />
        <span [plain]="choice.title"></span>
        @if (choice.help) {
          <ion-icon name="help-circle-outline" [helpTip]="choice.help" />
        }
      </label>
      @if (choice.key === value() && needs(); as template) {
        <div class="needs">
          <ng-container [ngTemplateOutlet]="template" [ngTemplateOutletContext]="{ $implicit: choice.key }" />
        </div>
      }
    }
  `,
  styleUrl: '../line-below.css',
  styles: `
    :host {
      padding: 4px 0 8px;
    }

    /* Aligned with the text of the choice. */
    .needs {
      margin-left: 36px;
    }

    .tick-row > span:has(+ ion-icon) {
      flex: 0 1 auto;
    }

    ion-icon {
      flex: none;
      padding: 13px;
      margin: -13px;
      color: var(--icon);
      font-size: 18px;
    }

    ::ng-deep .needs app-field::after {
      background: none;
    }
  `,
  host: { role: 'radiogroup', '[attr.aria-label]': 'label() || null' },
})
export class RadioChoicesComponent<K extends string | number = string> {
  readonly options = input.required<readonly Choice<K>[]>();
  readonly value = model<K | null | undefined>();
  /** What the user is choosing, for screen readers. */
  readonly label = input('');
  readonly isEitherOr = input(false);
  readonly needs = input<TemplateRef<{ $implicit: K }> | null>(null);
  protected readonly name = `choice-${++groups}`;

  protected tap(key: K): void {
    if (key !== this.value()) this.value.set(key);
    else if (this.isEitherOr()) {
      const other = this.options().find((choice) => choice.key !== key && !choice.isDisabled);
      if (other) this.value.set(other.key);
    }
  }
}
