import { Component, input, model } from '@angular/core';
import { FORM } from '@core/ui/form';

/** What was settled with an event that is to go. */
export interface Settled {
  readonly mayGiveBack: boolean;
  /** Whose places were reconciled, and how, as markup. */
  readonly clients: string;
}

/** What becomes of it: it stays so, unless the user gives it back. */
@Component({
  selector: 'app-settled',
  imports: [FORM],
  template: `
    @if (settled().mayGiveBack) {
      <app-switch-field label="Give back what was charged and deducted" [(isOn)]="isGivenBack">
        <p slot="under" class="form-note" [innerHTML]="settled().clients | safe"></p>
      </app-switch-field>
    } @else {
      <p>
        This has been reconciled: what was charged and deducted stays so. Somebody who may reconcile can give
        it back first.
      </p>
    }
  `,
})
export class SettledComponent {
  readonly settled = input.required<Settled>();
  readonly isGivenBack = model.required<boolean>();
}
