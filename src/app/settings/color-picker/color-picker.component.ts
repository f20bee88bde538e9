import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { closeOutline } from 'ionicons/icons';

addIcons({ closeOutline });

const COLORS =
  '#36A000 #EAF5E5 #EAC94C #FCF8E5 #7956EC #F1EEFD #FF8E64 #FCF9ED #2FB9F8 #EAF8FE #838C9E #D50000 ' +
  '#F4511E #33B679 #039BE5 #7986CB #E67C73 #F6BF26 #0B8043 #3F51B5 #8E24AA #616161 #FFFFFF #000000';

/** The colours that a category or a trainer can have. */
@Component({
  selector: 'app-color-picker',
  imports: [IonIcon],
  template: `
    <p>{{ label() }}</p>
    <div role="group" [attr.aria-label]="label()">
      @for (color of colors; track color) {
        <button
          type="button"
          [attr.aria-label]="color"
          [style.--color]="color"
          (click)="choose(color)"
        ></button>
      }
    </div>
    @if (canClose()) {
      <button type="button" class="shut" aria-label="Close the colors" (click)="close.emit()">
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
  /** It can be left without a choice, by a cross beneath. */
  readonly canClose = input(false);
  readonly colorChange = output<string>();
  // eslint-disable-next-line @angular-eslint/no-output-native -- nothing in here has a native event of this name
  readonly close = output<void>();

  protected readonly colors = COLORS.split(' ');

  protected choose(color: string): void {
    this.colorChange.emit(color);
    this.close.emit();
  }
}
