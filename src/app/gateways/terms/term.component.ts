/*
 * Shows one required checkbox whose text is projected by the parent. The label wraps the whole
 * row, so the browser passes a tap on the text to the box, and the box and the parent share the
 * `isAccepted` model.
 */
import { Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircle } from 'ionicons/icons';

addIcons({ alertCircle });

/** A term to accept, given as content. A tap anywhere in the row ticks it, except on links. */
@Component({
  selector: 'app-term',
  imports: [FormsModule, IonIcon],
  template: `
    <label class="tick-row" [class.wrong]="hasError()">
      <input type="checkbox" [attr.aria-invalid]="hasError() || null" [(ngModel)]="isAccepted" />
      <span><ng-content />&ngsp;<span class="star">*</span></span>
      @if (hasError()) {
        <ion-icon name="alert-circle" aria-label="Needs your attention" />
      }
    </label>
  `,
  styles: `
    .tick-row {
      align-items: flex-start;
      font: 400 15px/21px var(--ion-font-family);
    }

    .tick-row > span {
      padding-top: 2px;
    }

    .star {
      color: var(--danger);
    }

    ion-icon {
      flex: none;
      font-size: 22px;
    }
  `,
})
export class TermComponent {
  readonly isAccepted = model(false);
  /**
   * Set by the parent and not cleared by ticking, so the parent has to update it when `isAccepted`
   * changes.
   */
  readonly hasError = input(false);
}
