/*
 * Shows the currencies in a single-choice picker and closes the modal with the id and name of the
 * one chosen. The same id selects the flag beside each row, so the items need currency codes as
 * their ids.
 */
import { Component, input } from '@angular/core';
import { closeWithPage } from '../../feedback/close-with-page';
import { injectModal } from '../../feedback/modal.service';
import { FlagComponent } from '../flag/flag.component';
import { type Item, PickerComponent } from '../picker/picker.component';

export interface CurrencySelection {
  readonly dismissed: true;
  /**
   * Both stay undefined if the user finishes without a currency, so callers must check them;
   * `dismissed` is true either way.
   */
  readonly selectedId?: string;
  readonly selectedName?: string;
}

/** The modal to select a currency. The ids are currency codes. */
@Component({
  selector: 'app-currency-single-selection-component',
  imports: [FlagComponent, PickerComponent],
  template: `
    <app-picker
      one="currency"
      many="currencies"
      [isSingle]="true"
      [items]="currencies()"
      [selectedIds]="[selectedId() ?? '']"
      (done)="close($event.selectedIds[0])"
    >
      <ng-template let-currency><app-flag [currency]="currency.id" /></ng-template>
    </app-picker>
  `,
  styleUrl: './flagged.css',
})
export class CurrencySingleSelectionComponent {
  readonly handle = injectModal<CurrencySelection>();

  readonly currencies = input<readonly Item[]>([]);
  readonly selectedId = input<string | null>();

  constructor() {
    closeWithPage(this.handle);
  }

  protected close(id?: string): void {
    // The picker returns just the id. The name comes from the list that was passed in, and an
    // unknown id counts as no selection.
    const currency = this.currencies().find((other) => other.id === id);
    void this.handle.dismiss({ dismissed: true, selectedId: currency?.id, selectedName: currency?.name });
  }
}
