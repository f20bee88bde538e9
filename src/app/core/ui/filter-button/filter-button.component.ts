import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { filterOutline } from 'ionicons/icons';

addIcons({ filterOutline });

/**
 * Opens the filters of a list and tells how many are set. In a header with `slot="end"`; otherwise it floats over the list
 * before which it stands, beside the list's add button where there is one.
 */
@Component({
  selector: 'app-filter-button',
  imports: [IonIcon],
  template: `
    <button type="button" [attr.aria-label]="count() ? label() + ', ' + count() + ' set' : label()">
      <ion-icon name="filter-outline" aria-hidden="true" />
      @if (count()) {
        <span class="count" aria-hidden="true">{{ count() }}</span>
      }
    </button>
  `,
  styles: `
    :host {
      position: absolute;
      z-index: 5;
      right: calc(var(--side) + var(--gutter) + var(--beside, 0px));
      bottom: calc(16px + var(--floor));
    }

    button {
      position: relative;
      display: grid;
      place-items: center;
      width: 56px;
      height: 56px;
      border-radius: 50%;
      background: var(--surface);
      box-shadow: var(--shadow-low);
      color: var(--text);
      font-size: 26px;
    }

    .count {
      position: absolute;
      top: -2px;
      right: -2px;
    }

    :host([slot='end']) {
      position: static;
    }

    :host([slot='end']) button {
      width: 48px;
      height: 44px;
      background: none;
      box-shadow: none;
      color: #fff;
      font-size: 24px;
    }

    :host([slot='end']) .count {
      top: 2px;
      right: 4px;
      box-sizing: border-box;
      min-width: 18px;
      height: 18px;
      background: #fff;
      color: var(--brand-fill);
      font-size: 12px;
      line-height: 18px;
    }
  `,
})
export class FilterButtonComponent {
  readonly count = input(0);
  readonly label = input('Filter');
}
