import { Component, input, model } from '@angular/core';
import { FORM } from '@core/ui/form';

/** What was settled by reconciling an event that the user wants to cancel or remove. */
export interface Settled {
  readonly canUndo: boolean;
  /** The reconciled clients and how they were settled, as markup. */
  readonly clients: string;
}

/** Lets the user undo what was settled. Otherwise it stays. */
@Component({
  selector: 'app-settled',
  imports: [FORM],
  template: `
    @if (settled().canUndo) {
      <app-switch-field label="Undo charges, payments and used credits" [(isOn)]="isUndone">
        <p slot="under" class="form-note" [innerHTML]="settled().clients | safe"></p>
      </app-switch-field>
    } @else {
      <p>
        This has been reconciled, so its charges, payments and used credits will stay. To undo them first, ask
        somebody who is allowed to reconcile.
      </p>
    }
  `,
})
export class SettledComponent {
  readonly settled = input.required<Settled>();
  readonly isUndone = model.required<boolean>();
}
