import { DestroyRef, Directive, ElementRef, afterNextRender, inject, output } from '@angular/core';

/** How far from the screen rows are drawn, so that nobody sees them come. */
const AHEAD = '1200px';

/** Tells when its element comes near the screen. */
@Directive({ selector: '[appNear]' })
export class NearDirective {
  readonly appNear = output();

  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #destroyed = inject(DestroyRef);

  constructor() {
    afterNextRender(() => void this.#watch());
  }

  async #watch(): Promise<void> {
    // Seen from the screen, whatever a page or modal scrolls out of sight is cut off.
    const root = await this.#element.closest('ion-content')?.getScrollElement();
    if (this.#destroyed.destroyed) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        this.appNear.emit();
      },
      { root, rootMargin: AHEAD },
    );
    observer.observe(this.#element);
    this.#destroyed.onDestroy(() => observer.disconnect());
  }
}
