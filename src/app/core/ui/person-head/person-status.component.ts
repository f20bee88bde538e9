/*
 * Shows a select of the given options, with a dot in the colour of the chosen one. Picking another
 * option writes its key to the `chosen` model, which moves the dot to the new colour and notifies
 * the parent. Nothing is saved here.
 */
import { Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronExpand } from '../first-icons';

addIcons({ chevronExpand });

export interface PersonStatus {
  /**
   * Matched against `chosen` and used to track the rows, so it must be unique among the options.
   */
  readonly key: string;
  readonly title: string;
  readonly color: string;
}

/** Shows whether a person is active, and lets the user change it. Goes into `app-person-head`. */
@Component({
  selector: 'app-person-status',
  imports: [FormsModule, IonIcon],
  template: `
    <label class="pick">
      @for (option of options(); track option.key) {
        @if (option.key === chosen()) {
          <i [style.background]="option.color"></i>
        }
      }
      <select aria-label="Status" [disabled]="disabled()" [(ngModel)]="chosen">
        @for (option of options(); track option.key) {
          <option [value]="option.key">{{ option.title }}</option>
        }
      </select>
      @if (!disabled()) {
        <ion-icon name="chevron-expand" />
      }
    </label>
  `,
  styles: `
    .pick {
      gap: 6px;
      margin: -6px 0 -14px;
    }

    ion-icon {
      margin-left: -4px;
    }

    select:disabled {
      opacity: 1;
    }

    i {
      width: 10px;
      height: 10px;
      border-radius: 50%;
    }
  `,
})
export class PersonStatusComponent {
  readonly options = input.required<readonly PersonStatus[]>();
  /**
   * While this is undefined or matches no option's key, no dot is drawn.
   */
  readonly chosen = model<string>();
  readonly disabled = input(false);
}
