/*
 * Shows the countries in a place list inside a modal and closes the modal with the chosen one. The
 * list reports just an id; `close` turns it back into a whole country. This also happens when the
 * user leaves without a new choice, so the caller may get the country that was selected before.
 */
import { Component, computed, input } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import type { Country } from '@core/session/user.service';
import { PlaceSelectionComponent } from './place-selection.component';

export interface CountrySelection {
  readonly dismissed: true;
  readonly selectedId?: string;
  readonly selectedName?: string;
  /** Empty when none is chosen. */
  readonly country: Partial<Country>;
}

/**
 * A code that is missing, empty or zero becomes "+1"; "44" becomes "+44".
 */
const toSign = (phoneCode?: string | null) => `+${Number(phoneCode ?? 0) === 0 ? 1 : phoneCode}`;

/** Picks a country, or with `isPhoneCode` the dialling code of one. */
@Component({
  selector: 'app-country-single-selection-component',
  imports: [PlaceSelectionComponent],
  template: `
    <app-place-selection
      title="Select country"
      notice="No country found"
      moreText="Loading more countries..."
      [places]="places()"
      [selectedId]="selectedId()"
      (done)="close($event)"
    />
  `,
})
export class CountrySingleSelectionComponent {
  readonly handle = injectModal<CountrySelection>();

  readonly countries = input<readonly Country[]>([]);
  readonly selectedId = input<string | null>();
  readonly isPhoneCode = input(false);

  /**
   * The sign goes onto copies, so the caller's countries stay as they are.
   */
  protected readonly places = computed(() => {
    if (!this.isPhoneCode()) return this.countries();
    return this.countries().map((country) => ({ ...country, sign: toSign(country.phone_code) }));
  });

  constructor() {
    closeWithPage(this.handle);
  }

  protected close(id: string | null): void {
    // Searches `countries` and not `places`, so the result doesn't carry the added `sign`. A null
    // or unknown id finds nothing: id and name are then undefined, and `country` is an empty
    // object.
    const country = this.countries().find((other) => other.id === id);
    void this.handle.dismiss({
      dismissed: true,
      selectedId: country?.id,
      selectedName: country?.name,
      country: country ?? {},
    });
  }
}
