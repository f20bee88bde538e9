/*
 * Edits whether clients must accept custom terms, in which places, and with what text. The main
 * switch goes through `setSwitch`, because switching it on also selects all places. The switches
 * for single places rebuild the list of chosen keys, and the text is bound directly to the shared
 * record.
 */
import { Component } from '@angular/core';
import { FORM } from '@core/ui/form';
import { RichTextComponent } from '@core/ui/rich-text/rich-text.component';
import { AreaSection } from './area-section';
import { TERMS_PLACES } from './client-area-form';

/**
 * This relies on the order of `TERMS_PLACES`. If that order changes, the names here must follow,
 * or the labels below will control the wrong places.
 */
const [SIGN_UP, PACKAGE, MEMBERSHIP, PRODUCT] = TERMS_PLACES;

/** The terms that clients have to accept, and where they are shown. */
@Component({
  selector: 'app-area-terms',
  imports: [FORM, RichTextComponent],
  template: `
    <section>
      <h2 class="heading staying">Terms &amp; Conditions</h2>
      <app-switch-field [isOn]="data.hasTerms()" (isOnChange)="setSwitch('hasTerms', $event)">
        <span slot="label">Enable custom <b>Terms &amp; Conditions</b> that client must accept</span>
      </app-switch-field>
      @if (data.hasTerms()) {
        @for (place of places; track place.key) {
          <app-switch-field
            class="hanging"
            [isOn]="data.terms_conditions_options().includes(place.key)"
            (isOnChange)="onChangeTcSettings(place.key, $event)"
          >
            <span slot="label"
              >{{ place.before }} <b>{{ place.what }}</b> {{ place.after }}</span
            >
          </app-switch-field>
        }
        <app-rich-text
          placeholder="Enter your custom Terms & Conditions here..."
          [(markup)]="data.terms_conditions_message"
        />
      }
    </section>
  `,
  styleUrl: './area-section.css',
})
export class AreaTermsComponent extends AreaSection {
  protected readonly places = [
    { key: SIGN_UP, before: 'Display on the', what: 'Client Signup', after: 'form' },
    { key: PACKAGE, before: 'Display when purchasing a', what: 'Package', after: '' },
    { key: MEMBERSHIP, before: 'Display when purchasing a', what: 'Membership', after: '' },
    { key: PRODUCT, before: 'Display when purchasing a', what: 'Product', after: '' },
  ];

  protected onChangeTcSettings(key: string, isOn: boolean): void {
    // Filtering the full list, instead of appending to the chosen one, keeps the stored order and
    // rules out duplicates. With only the product chosen, switching on the signup form gives
    // signup, then product.
    this.data.terms_conditions_options.update((chosen) =>
      TERMS_PLACES.filter((place) => (place === key ? isOn : chosen.includes(place))),
    );
  }
}
