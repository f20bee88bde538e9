import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { FieldValueDirective } from './field-value.directive';
import { FieldComponent } from './field.component';

addIcons({ chevronForward });

/**
 * A form row whose value is chosen on another page. A tap emits `follow`, to open that page. `slot="under"` is for
 * content below the row.
 */
@Component({
  selector: 'app-link-field',
  imports: [FieldComponent, FieldValueDirective, IonIcon],
  template: `
    <app-field [label]="label()" [isShort]="true" [hasError]="hasError()">
      <button type="button" (click)="follow.emit()">
        <span appFieldValue>{{ value() }}</span>
        <ion-icon name="chevron-forward" />
      </button>
      <ng-content select="[slot=under]" ngProjectAs="[slot=under]" />
    </app-field>
  `,
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: 4px;
      color: var(--text-2);
    }

    ion-icon {
      flex: none;
      margin-right: -5px;
      color: var(--icon);
      font-size: 18px;
    }
  `,
})
export class LinkFieldComponent {
  readonly label = input('');
  readonly value = input('');
  readonly hasError = input(false);
  readonly follow = output<void>();
}
