/*
 * Shows a switch that stores nothing itself. The value comes in through `isOn` and a change only
 * goes out through `isOnChange`, so the parent has to keep it and pass it back.
 */
import { Component, input, output } from '@angular/core';
import { FORM } from '@core/ui/form';

/** Whether a client's package renews automatically, or the reason why it can't. */
@Component({
  selector: 'app-renewal-field',
  imports: [FORM],
  template: `
    <app-switch-field
      [label]="label()"
      help="This will reassign the same package to the client when it runs out, however it will not automatically collect the payment owed for it"
      [isOn]="isOn()"
      [disabled]="disabled()"
      (isOnChange)="isOnChange.emit($event)"
    >
      @if (disabled()) {
        <p slot="under" class="form-note">
          Unable to auto-renew this package because it either uses unlimited credits or has an expiry date
        </p>
      }
    </app-switch-field>
  `,
})
export class RenewalFieldComponent {
  readonly label = input('');
  readonly isOn = input(false);
  /**
   * Named after the input plus `Change`, which lets a parent bind `[(isOn)]`.
   */
  readonly isOnChange = output<boolean>();
  /**
   * Also shows the fixed reason under the switch, so it only suits the two causes named there.
   */
  readonly disabled = input(false);
}
