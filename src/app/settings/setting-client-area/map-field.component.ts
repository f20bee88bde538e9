/*
 * Wraps a native select in the shared field frame: the parent hands in the choices, and the picked
 * id travels back through the two-way `chosen` model.
 */
import { Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { PlainDirective } from '@core/pipes/plain.directive';
import { FieldComponent } from '@core/ui/field/field.component';
import type { AreaChoice } from './client-area-form';

/** A selection with long options, shown below its label. */
@Component({
  selector: 'app-map-field',
  imports: [FieldComponent, FormsModule, PlainDirective],
  template: `
    <app-field [label]="label()" [isSelect]="true" [hasError]="hasError()">
      <select [attr.aria-label]="name() || null" [(ngModel)]="chosen">
        @for (choice of choices(); track choice.id) {
          <option [value]="choice.id" [plain]="choice.name"></option>
        }
      </select>
    </app-field>
  `,
  styles: `
    select {
      color: var(--text);
      font-size: 17px;
    }
  `,
})
export class MapFieldComponent {
  readonly label = input('');
  /** The accessible name, if there is no label. */
  readonly name = input('');
  readonly choices = input.required<readonly AreaChoice[]>();
  readonly hasError = input(false);
  /**
   * Holds the `id` of the picked choice, not its name. The options bind `value` rather than
   * `ngValue`, so the select writes back a string.
   */
  readonly chosen = model<string>();
}
