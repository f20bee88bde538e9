import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { StorageService } from '@core/session/storage.service';
import { avatarColors } from '@core/theme/brand-colors';

const CLIENT_COLOR = '#838c9e';
const TRAINER_COLOR = '#EAC94C';
const NOBODY_COLOR = '#676b75';

/** The round picture of a person: the photo when it loads, otherwise the initials on a coloured disc. */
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
      /* Not by the height of a container: WebKit often draws the initials before it knows that, and leaves them out. */
      font-size: calc(var(--size, 40px) * 0.38);
      line-height: 1;
      text-transform: uppercase;
    }

    /* Part of a picture, not of the words around it, and no larger for those who need large letters. */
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
  /** The disc's colour; wins over every default. */
  readonly color = input<string | null>();
  /** Whether the person is a client; when not given, the app's mode decides. */
  readonly isClient = input<boolean | null>();
  readonly size = input<number>();

  /** Cleared when it fails to load, and tried again when another one comes. */
  protected readonly photo = linkedSignal(() => this.src() || null);
  readonly #isNobody = computed(() => {
    const { sign, first_name } = TrainerConstants.NO_ASSIGNED_TRAINER;
    return this.first() === sign || this.first() === first_name;
  });

  protected readonly initials = computed(() => {
    if (this.#isNobody()) return TrainerConstants.NO_ASSIGNED_TRAINER.sign;
    const [first, last] = [this.first(), this.last()].map((name) => name?.trim() ?? '');
    const initials = [first || last, last || first].map(([initial = '']) => initial);
    return initials.join('') || '?';
  });

  protected readonly colors = computed(() => {
    const isClient = this.isClient() ?? this.#isClientApp;
    const usual = this.#isNobody() ? NOBODY_COLOR : isClient ? CLIENT_COLOR : TRAINER_COLOR;
    return avatarColors(this.color() || usual);
  });
}
