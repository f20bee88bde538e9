/*
 * Shows the slides in a track that scrolls sideways, and advances them with a timer. The scroll
 * position is the source of truth: show only scrolls, and updateCurrent derives the current slide
 * from the position. The timer reads that slide to find the next one.
 */
import {
  Component,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { PhoneScreenService } from '@core/device/phone-screen.service';
import { SLIDES } from './slides';

const SLIDE_TIME = 3000;

/** Slides about what the app does. They advance automatically until the user interacts. */
@Component({
  selector: 'app-authentication-introduction',
  templateUrl: './authentication-introduction.page.html',
  styleUrl: './authentication-introduction.page.css',
})
export default class AuthenticationIntroductionPage {
  readonly #nav = inject(NavController);
  readonly #screen = inject(PhoneScreenService);
  readonly #destroyed = inject(DestroyRef);

  protected readonly slides = SLIDES;
  protected readonly current = signal(0);
  protected readonly isPlaying = signal(false);
  protected readonly track = viewChild.required<ElementRef<HTMLElement>>('track');

  constructor() {
    // The track must be rendered before the timer can scroll it.
    afterNextRender(() => this.#play());
    if (!matchMedia('(prefers-color-scheme: dark)').matches) void this.#screen.useDarkStatusBar();
    this.#destroyed.onDestroy(() => void this.#screen.useLightStatusBar());
  }

  protected show(index: number): void {
    const { nativeElement: track } = this.track();
    track.scrollTo({ left: index * track.clientWidth, behavior: 'smooth' });
  }

  protected updateCurrent({ scrollLeft, clientWidth }: HTMLElement): void {
    // A position of 800 in a track 390 wide gives 2.05, so slide 2. A width of zero is skipped, as
    // the division would give no usable index.
    if (clientWidth) this.current.set(Math.round(scrollLeft / clientWidth));
  }

  async skip(): Promise<void> {
    await this.#nav.navigateRoot('/tabs');
  }

  #play(): void {
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    this.isPlaying.set(true);
    const timer = setInterval(() => {
      // After the last of six slides, (5 + 1) % 6 returns to slide 0. Once isPlaying is false, the
      // next tick ends the timer.
      if (this.isPlaying()) this.show((this.current() + 1) % SLIDES.length);
      else clearInterval(timer);
    }, SLIDE_TIME);
    this.#destroyed.onDestroy(() => clearInterval(timer));
  }
}
