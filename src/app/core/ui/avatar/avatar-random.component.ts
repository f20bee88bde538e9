import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { StorageService } from '@core/session/storage.service';
import { avatarColors } from '@core/theme/brand-colors';

const CLIENT_COLOR = '#838c9e';
const TRAINER_COLOR = '#EAC94C';
const UNASSIGNED_COLOR = '#676b75';

/**
 * A person's round picture: the photo, or the initials on a coloured disc if there is no photo or it can't be loaded.
 */
@Component({
  selector: 'app-avatar-random-component',
  template: `
    @if (photo(); as address) {
      <img [src]="address" alt="" loading="lazy" (error)="photo.set(null)" />
    } @else {
      <span [style]="colors()" [attr.data-initials]="initials()" aria-hidden="true"></span>
    }
  `,
  styles: `
    :host {
      display: block;
      flex: none;
      width: var(--size, 40px);
      height: var(--size, 40px);
    }

    img,
    span {
      display: grid;
      place-items: center;
      width: 100%;
      height: 100%;
      border-radius: 50%;
      object-fit: cover;
    }

    span {
      font-weight: 700;
      /*
       * Not in container units: WebKit often draws the initials before it knows the container's height, and leaves them
       * out.
       */
      font-size: calc(var(--size, 40px) * 0.38);
      line-height: 1;
      text-transform: uppercase;
    }

    /* The initials are part of a picture, so they don't grow with the user's text size. */
    span {
      text-size-adjust: none;
    }

    span::before {
      content: attr(data-initials);
    }
  `,
  host: { '[style.--size.px]': 'size()' },
})
export class AvatarRandomComponent {
  readonly #isClientApp = inject(StorageService).isClientApp();

  readonly src = input<string | null>();
  readonly first = input<string | null>();
  readonly last = input<string | null>();
  /** Overrides the default colour of the disc. */
  readonly color = input<string | null>();
  /** Defaults to true in the client app, and to false in the trainer app. */
  readonly isClient = input<boolean | null>();
  readonly size = input<number>();

  /** Null if it couldn't be loaded. A new `src` is tried again. */
  protected readonly photo = linkedSignal(() => this.src() || null);
  readonly #isUnassigned = computed(() => {
    const { sign, first_name } = TrainerConstants.NO_ASSIGNED_TRAINER;
    return this.first() === sign || this.first() === first_name;
  });

  protected readonly initials = computed(() => {
    if (this.#isUnassigned()) return TrainerConstants.NO_ASSIGNED_TRAINER.sign;
    const [first, last] = [this.first(), this.last()].map((name) => name?.trim() ?? '');
    const initials = [first || last, last || first].map(([initial = '']) => initial);
    return initials.join('') || '?';
  });

  protected readonly colors = computed(() => {
    const isClient = this.isClient() ?? this.#isClientApp;
    const defaultColor = this.#isUnassigned() ? UNASSIGNED_COLOR : isClient ? CLIENT_COLOR : TRAINER_COLOR;
    return avatarColors(this.color() || defaultColor);
  });
}
