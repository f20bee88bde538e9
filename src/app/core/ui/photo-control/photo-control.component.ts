/*
 * Draws a round button around an avatar and reports taps on it; it neither picks nor stores a
 * photo. The inputs except `canChange` go straight to the avatar, so after `changePhoto` the
 * parent has to pass the new picture back through `photo`.
 */
import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { camera } from 'ionicons/icons';
import { AvatarRandomComponent } from '../avatar/avatar-random.component';

// Runs once, when the module loads. The template's `ion-icon` looks the picture up by this name.
addIcons({ camera });

/** The photo at the top of a form. With `canChange` it has a camera icon, and a tap emits `changePhoto`. */
@Component({
  selector: 'app-photo-control',
  imports: [AvatarRandomComponent, IonIcon],
  template: `
    <button type="button" aria-label="Change photo" [disabled]="!canChange()" (click)="changePhoto.emit()">
      <app-avatar-random-component
        [src]="photo()"
        [first]="first()"
        [last]="last()"
        [color]="color()"
        [isClient]="isClient()"
        [size]="size()"
      />
      @if (canChange()) {
        <span class="camera"><ion-icon name="camera" /></span>
      }
    </button>
  `,
  styles: `
    :host {
      display: flex;
      justify-content: center;
      padding: 20px 0 4px;
    }

    button {
      position: relative;
      border-radius: 50%;
    }

    .camera {
      position: absolute;
      right: -4px;
      bottom: -2px;
      display: grid;
      place-items: center;
      width: 34px;
      height: 34px;
      border-radius: 50%;
      background: var(--surface);
      box-shadow: var(--shadow-low);
      font-size: 18px;
    }
  `,
})
export class PhotoControlComponent {
  readonly photo = input<string | null>();
  readonly first = input<string | null>();
  readonly last = input<string | null>();
  readonly color = input<string | null>();
  readonly isClient = input<boolean | null>();
  /**
   * Goes to the avatar alone: the camera badge stays 34px wide, whatever is passed.
   */
  readonly size = input(92);
  /**
   * False also disables the button, so the browser sends no click and `changePhoto` can't fire.
   */
  readonly canChange = input(true);
  readonly changePhoto = output<void>();
}
