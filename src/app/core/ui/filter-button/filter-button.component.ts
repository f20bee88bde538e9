import { Component, HostAttributeToken, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { filterOutline } from 'ionicons/icons';

addIcons({ filterOutline });

/**
 * The button that opens the filters of a list and shows how many are selected. Use `slot="end"` to put it in a header.
 * Otherwise place it before the list: the button then floats over the rows, beside the add button if there is one.
 */
@Component({
  selector: 'app-filter-button',
  imports: [IonIcon],
  template: `
    <button
      type="button"
      [class.bar-button]="isInHeader"
      [attr.aria-label]="count() ? label() + ', ' + count() + ' selected' : label()"
    >
      <ion-icon name="filter-outline" />
      @if (count()) {
        <span class="count" aria-hidden="true">{{ count() }}</span>
      }
    </button>
  `,
  styles: `
    :host(:not([slot='end'])) {
      position: absolute;
      z-index: 5;
      right: calc(var(--side) + var(--gutter) + var(--beside, 0px));
      bottom: calc(16px + var(--floor));
    }

    button:not(.bar-button) {
      position: relative;
      display: grid;
      place-items: center;
      width: 56px;
      height: 56px;
      border-radius: 50%;
      background: var(--surface);
      box-shadow: var(--shadow-low);
      font-size: 26px;
    }

    button:not(.bar-button) .count {
      position: absolute;
      top: -2px;
      right: -2px;
      /* Enlarged, the number would hide the icon. */
      text-size-adjust: none;
    }
  `,
})
export class FilterButtonComponent {
  readonly count = input(0);
  readonly label = input('Filter');
  protected readonly isInHeader = inject(new HostAttributeToken('slot'), { optional: true }) === 'end';
}
