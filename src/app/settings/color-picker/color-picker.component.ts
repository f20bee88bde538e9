/*
 * Renders a fixed palette as a grid of round buttons and reports the pressed one to the parent. It
 * keeps no selection of its own: `chosen` comes in and decides which button appears pressed, and
 * `choose` sends the new value out through `colorChange`, followed by `close`. The close button
 * emits `close` alone, so the parent must not take `close` as a sign that a colour was picked.
 */
import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { closeOutline } from 'ionicons/icons';

// Ionicons looks icons up by name, so `close-outline` in the template depends on this
// registration.
addIcons({ closeOutline });

/**
 * Maps each colour to the name that screen readers announce. Keys must be in upper case, because
 * the template converts `chosen` before comparing: `#36a000` matches `#36A000`, but a key with
 * lower-case letters would never appear pressed. The order here is the order on screen, six to a
 * row, so these 24 colours fill four rows.
 */
const COLORS = {
  '#36A000': 'Green',
  '#EAF5E5': 'Pale green',
  '#EAC94C': 'Yellow',
  '#FCF8E5': 'Pale yellow',
  '#7956EC': 'Purple',
  '#F1EEFD': 'Pale purple',
  '#FF8E64': 'Orange',
  '#FCF9ED': 'Cream',
  '#2FB9F8': 'Light blue',
  '#EAF8FE': 'Pale blue',
  '#838C9E': 'Blue gray',
  '#D50000': 'Red',
  '#F4511E': 'Dark orange',
  '#33B679': 'Sea green',
  '#039BE5': 'Blue',
  '#7986CB': 'Lavender',
  '#E67C73': 'Salmon',
  '#F6BF26': 'Amber',
  '#0B8043': 'Dark green',
  '#3F51B5': 'Dark blue',
  '#8E24AA': 'Violet',
  '#616161': 'Gray',
  '#FFFFFF': 'White',
  '#000000': 'Black',
};

/** The colours for categories and trainers. */
@Component({
  selector: 'app-color-picker',
  imports: [IonIcon],
  template: `
    <p>{{ label() }}</p>
    <div role="group" [attr.aria-label]="label()">
      @for (color of colors; track color[0]) {
        <button
          type="button"
          [attr.aria-label]="color[1]"
          [attr.aria-pressed]="color[0] === chosen().toUpperCase()"
          [style.--color]="color[0]"
          (click)="choose(color[0])"
        ></button>
      }
    </div>
    @if (canClose()) {
      <button type="button" class="shut" aria-label="Close color picker" (click)="close.emit()">
        <ion-icon name="close-outline" />
      </button>
    }
  `,
  styles: `
    :host {
      display: block;
      padding: 12px var(--side);
    }

    p {
      color: var(--text-2);
      font: 700 13px/18px var(--ion-font-family);
    }

    div {
      display: grid;
      grid-template-columns: repeat(6, 44px);
      justify-content: space-between;
      gap: 4px;
      margin: 4px -5px 0;
    }

    div button {
      width: 44px;
      height: 44px;
      padding: 5px;
      border-radius: 50%;
    }

    div button::before {
      display: block;
      box-sizing: border-box;
      height: 100%;
      border: 1px solid color-mix(in srgb, var(--icon) 45%, var(--color));
      border-radius: 50%;
      background: var(--color);
      content: '';
    }

    div button[aria-pressed='true'] {
      box-shadow: inset 0 0 0 2px var(--text);
    }

    @media (forced-colors: active) {
      div button::before {
        forced-color-adjust: none;
      }

      div button[aria-pressed='true'] {
        border: 2px solid Highlight;
        padding: 3px;
      }
    }

    div button:active::before {
      transform: scale(0.9);
    }

    .shut {
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      border-radius: 50%;
      margin: 16px auto 4px;
      background: var(--fill);
      font-size: 20px;
    }
  `,
})
export class ColorPicker {
  readonly label = input('');
  /** The current colour. */
  readonly chosen = input('');
  /** Shows a close button, for leaving without a choice. */
  readonly canClose = input(false);
  readonly colorChange = output<string>();
  // eslint-disable-next-line @angular-eslint/no-output-native -- no element here has a native event of this name
  readonly close = output<void>();

  protected readonly colors = Object.entries(COLORS);

  /**
   * The colour goes out before `close`, so a parent that removes the picker on `close` has already
   * received it. Pressing the current colour emits both events again.
   */
  protected choose(color: string): void {
    this.colorChange.emit(color);
    this.close.emit();
  }
}
