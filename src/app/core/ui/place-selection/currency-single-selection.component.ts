/*
 * Shows the currencies in a place list inside a modal and closes the modal with the id and name of
 * the chosen one. Leaving without a new choice takes the same path, with the id that was selected
 * before.
 */
import { Component, input } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { type Place, PlaceSelectionComponent } from './place-selection.component';

export interface CurrencySelection {
  readonly dismissed: true;
  readonly selectedId?: string;
  readonly selectedName?: string;
}

/** Picks a currency. Their ids are the currency codes. */
@Component({
  selector: 'app-currency-single-selection-component',
  imports: [PlaceSelectionComponent],
  template: `
    <app-place-selection
      title="Select currency"
      notice="No currency found"
      moreText="Loading more currencies..."
      [places]="currencies()"
      [selectedId]="selectedId()"
      (done)="close($event)"
    />
  `,
})
export class CurrencySingleSelectionComponent {
  readonly handle = injectModal<CurrencySelection>();

  readonly currencies = input<readonly Place[]>([]);
  readonly selectedId = input<string | null>();

  constructor() {
    closeWithPage(this.handle);
  }

  protected close(id: string | null): void {
    // The name comes from `currencies`, as the list reports just an id. If the id is null or not
    // among them, the modal still closes with `dismissed`, but id and name are undefined.
    const currency = this.currencies().find((other) => other.id === id);
    void this.handle.dismiss({ dismissed: true, selectedId: currency?.id, selectedName: currency?.name });
  }
}
