/*
 * Wraps a native select so that it can stand inside a sentence. The chosen value flows both ways
 * through one model signal, which the reminder binds to a setting.
 */
import { Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronExpand } from 'ionicons/icons';
import type { TimeOption } from '@core/people/notification-settings.model';

// Icons have to be registered before ion-icon can find them by name; chevronExpand becomes
// available as "chevron-expand".
addIcons({ chevronExpand });

/** Selects a time within a sentence. */
@Component({
  selector: 'app-time-choice',
  imports: [FormsModule, IonIcon],
  template: `
    <label class="pick">
      <select [attr.aria-label]="label()" [(ngModel)]="value">
        @for (option of options(); track option.value) {
          <option [value]="option.value">{{ option.viewValue }}{{ suffix() }}</option>
        }
      </select>
      <ion-icon name="chevron-expand" />
    </label>
  `,
  styles: `
    .pick {
      color: var(--text);
    }
  `,
})
export class TimeChoiceComponent {
  readonly label = input.required<string>();
  readonly options = input.required<readonly TimeOption[]>();
  readonly suffix = input('');
  /**
   * A string, as are the days and hours that readNotifications prepares.
   */
  readonly value = model<string>();
}
