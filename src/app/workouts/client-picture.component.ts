/*
 * Renders picture markup inside a round, clipped span and stretches its top elements with
 * `::ng-deep`, since inserted nodes don't carry the attribute that scopes the component's styles.
 */
import { Component, input } from '@angular/core';
import { SafePipe } from '@core/pipes/safe.pipe';

/** A client's picture, for lists in which the service sends it as markup. */
@Component({
  selector: 'app-client-picture',
  imports: [SafePipe],
  template: `<span [innerHTML]="picture() | safe"></span>`,
  styles: `
    span {
      display: block;
      overflow: hidden;
      width: var(--picture, 40px);
      height: var(--picture, 40px);
      border-radius: 50%;
      font: 700 calc(var(--picture, 40px) * 0.38) / 1 var(--ion-font-family);
      text-size-adjust: none;
    }

    span ::ng-deep > * {
      display: grid;
      place-items: center;
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
  `,
})
export class ClientPictureComponent {
  /**
   * The size comes from the parent's `--picture`, not an input: 32px gives 12.16px text.
   */
  readonly picture = input<string | undefined>('');
}
