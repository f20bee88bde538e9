import { Component, Injector, afterNextRender, inject, input, output } from '@angular/core';
import { FieldComponent } from './field.component';

/**
 * A form row with a switch. It has the same slots as `app-field`: `label` for a label with bold words, `under` for a
 * note below.
 */
@Component({
  selector: 'app-switch-field',
  imports: [FieldComponent],
  template: `
    <app-field [label]="label()" [help]="help()" [isShort]="true">
      <ng-content select="[slot=label]" ngProjectAs="[slot=label]" />
      <input
        #box
        type="checkbox"
        class="switch"
        role="switch"
        [checked]="isOn()"
        [disabled]="disabled()"
        (change)="turn(box)"
      />
      <ng-content select="[slot=under]" ngProjectAs="[slot=under]" />
    </app-field>
  `,
})
export class SwitchFieldComponent {
  readonly #injector = inject(Injector);

  readonly label = input('');
  readonly help = input('');
  readonly isOn = input<boolean>();
  readonly isOnChange = output<boolean>();
  readonly disabled = input(false);

  protected turn(box: HTMLInputElement): void {
    this.isOnChange.emit(box.checked);
    // If the page refuses the change, `isOn` stays the same, and Angular doesn't reset the switch.
    afterNextRender(() => (box.checked = Boolean(this.isOn())), { injector: this.#injector });
  }
}
