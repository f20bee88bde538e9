import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline } from 'ionicons/icons';

addIcons({ addOutline });

/**
 * The round button that floats over the lower right corner of a list, to add an entry. `app-list-frame` includes it.
 * Above a footer it has no gradient, as only the main button of the footer should stand out (lists.css).
 */
@Component({
  selector: 'app-add-button',
  imports: [IonIcon],
  template: `<button type="button" [attr.aria-label]="label()"><ion-icon [name]="icon()" /></button>`,
  styles: `
    :host {
      position: absolute;
      z-index: 5;
      right: calc(var(--side) + var(--gutter));
      bottom: calc(16px + var(--floor));
    }

    button {
      display: grid;
      place-items: center;
      width: 56px;
      height: 56px;
      border-radius: 50%;
      background: var(--add-ground, var(--gradient));
      box-shadow: var(--shadow-low);
      color: var(--add-sign, #fff);
      font-size: 28px;
    }

    button:active {
      filter: brightness(0.94);
    }

    button:focus-visible {
      outline-offset: 2px;
    }
  `,
})
export class AddButtonComponent {
  readonly label = input('Add');
  readonly icon = input('add-outline');
}
