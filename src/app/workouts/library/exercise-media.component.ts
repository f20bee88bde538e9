/*
 * Chooses between an embedded player, a picture and a button that hands a video link to
 * `openExternal`. The choice hangs on `player`: if the exercise's video address can be embedded,
 * only the iframe is shown, otherwise picture and button appear as the inputs allow. If they allow
 * neither, the host has no child elements and its style takes it out of the layout.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { playCircleOutline } from 'ionicons/icons';
import { openExternal } from '@core/device/open-external';
import { ImgDefaultDirective } from '@core/pipes/img-default.directive';
import { SafeUrlPipe } from '@core/pipes/safe-url.pipe';
import { ExerciseModel } from './exercise.model';
import { playerAddress, watchAddress } from './video-address';

addIcons({ playCircleOutline });

/**
 * Shows the picture of an exercise in a list (`isSmall`). On its own page, shows the business's video, or
 * else the picture with a button to find a video, unless `hidesButton`.
 */
@Component({
  selector: 'app-exercise-media',
  imports: [ImgDefaultDirective, IonIcon, SafeUrlPipe],
  template: `
    @if (player(); as address) {
      <iframe
        [src]="address | safeUrl"
        [title]="'Video of ' + exercise().name"
        allow="fullscreen; encrypted-media; picture-in-picture"
        allowfullscreen
        loading="lazy"
        referrerpolicy="strict-origin-when-cross-origin"
      ></iframe>
    } @else {
      @if (!isVideo()) {
        <img
          [src]="exercise().image_url || defaultPicture"
          [default]="defaultPicture"
          [alt]="isSmall() ? '' : exercise().name"
        />
      }
      @if (!isSmall() && !hidesButton()) {
        <button type="button" class="quiet-button" (click)="watch()">
          <ion-icon name="play-circle-outline" /> WATCH EXERCISE VIDEO
        </button>
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: 16px;
      padding: 24px var(--side) 8px;
    }

    :host(.playing) {
      padding: 0;
    }

    :host(:not(:has(> *))) {
      display: none;
    }

    :host(.small) {
      flex: none;
      padding: 0;
    }

    iframe {
      display: block;
      width: 100%;
      height: 200px;
      border: 0;
      background: #1b2029;
      /* Without this, it is white in dark mode until the video has loaded. */
      color-scheme: light;
    }

    img {
      width: 144px;
      height: 144px;
      border-radius: 50%;
      background: var(--fill);
      object-fit: cover;
    }

    :host(.small) img {
      width: 40px;
      height: 40px;
      border-radius: 10px;
    }

    button {
      display: flex;
      align-items: center;
      gap: 8px;
    }

    ion-icon {
      flex: none;
      font-size: 22px;
    }
  `,
  host: { '[class.small]': 'isSmall()', '[class.playing]': 'player()' },
})
export class ExerciseMediaComponent {
  /**
   * Angular throws if a required input is read before the parent has set it, so read it in the
   * template, a computed or a handler, not directly in a field initialiser.
   */
  readonly exercise = input.required<ExerciseModel>();
  readonly isSmall = input(false);
  /** Shows only the video, for the exercise editor. */
  readonly isVideo = input(false);
  /**
   * Affects only the button: an exercise with an embeddable `qz_video_url` still shows its player.
   */
  readonly hidesButton = input(false);

  /**
   * Serves twice: as the source when `image_url` is null or empty, and as the input of the image
   * directive.
   */
  protected readonly defaultPicture = ExerciseModel.DEFAULT_IMG;
  /**
   * Null for small pictures, so that a list row gets no iframe even if its exercise has a video.
   * The value also sets the `playing` class, which removes the padding around the player.
   */
  protected readonly player = computed(() =>
    this.isSmall() ? null : playerAddress(this.exercise().qz_video_url),
  );

  /**
   * Takes the whole exercise, unlike `player`, because the link may come from other fields than
   * `qz_video_url` or be a search for the name.
   */
  protected watch(): void {
    openExternal(watchAddress(this.exercise()));
  }
}
