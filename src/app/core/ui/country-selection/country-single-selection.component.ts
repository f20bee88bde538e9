/*
 * Shows the countries in a single-choice picker and closes the modal with the one chosen. The
 * picker reports only ids, so `close` looks up the full record in `countries` and passes it to
 * `handle`, whose caller receives a `CountrySelection`.
 */
import { Component, input } from '@angular/core';
import { closeWithPage } from '../../feedback/close-with-page';
import { injectModal } from '../../feedback/modal.service';
import type { Country } from '../../session/user.service';
import { FlagComponent } from '../flag/flag.component';
import { PickerComponent } from '../picker/picker.component';

export interface CountrySelection {
  readonly dismissed: true;
  readonly selectedId?: string;
  readonly selectedName?: string;
  /** Empty if no country is selected. */
  readonly country: Partial<Country>;
}

/**
 * A code that is missing, empty or zero becomes "+1"; "44" becomes "+44". Text that isn't a
 * number, such as "1-684", is kept as it is after the plus sign.
 */
const toSign = (phoneCode?: string | null) => `+${Number(phoneCode ?? 0) === 0 ? 1 : phoneCode}`;

/** The modal to select a country or, with `isPhoneCode`, its dialling code. */
@Component({
  selector: 'app-country-single-selection-component',
  imports: [FlagComponent, PickerComponent],
  template: `
    <app-picker
      one="country"
      many="countries"
      [isSingle]="true"
      [items]="countries()"
      [selectedIds]="[selectedId() ?? '']"
      (done)="close($event.selectedIds[0])"
    >
      <ng-template let-country>
        <app-flag [country]="country.iso_code" />
        @if (isPhoneCode()) {
          <span class="figure sign">{{ toSign(country.phone_code) }}</span>
        }
      </ng-template>
    </app-picker>
  `,
  styleUrl: './flagged.css',
})
export class CountrySingleSelectionComponent {
  readonly handle = injectModal<CountrySelection>();

  readonly countries = input<readonly Country[]>([]);
  readonly selectedId = input<string | null>();
  readonly isPhoneCode = input(false);
  /**
   * Templates can only call members of the class, not functions of the module.
   */
  protected readonly toSign = toSign;

  constructor() {
    closeWithPage(this.handle);
  }

  protected close(id?: string): void {
    // If the picker is done without a selection, or the id isn't in the list, the ids in the
    // result are undefined and `country` is an empty object.
    const country = this.countries().find((other) => other.id === id);
    void this.handle.dismiss({
      dismissed: true,
      selectedId: country?.id,
      selectedName: country?.name,
      country: country ?? {},
    });
  }
}
