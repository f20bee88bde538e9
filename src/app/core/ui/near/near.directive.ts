import { DestroyRef, Directive, ElementRef, afterNextRender, inject, output } from '@angular/core';

/** How far from the screen rows are drawn, so that the user doesn't see them appear. */
const DISTANCE = '1200px';

/** Emits once when its element comes near the screen. Use it to draw long rows only when they are needed. */
@Directive({ selector: '[appNear]' })
export class NearDirective {
  readonly appNear = output();

  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #destroyed = inject(DestroyRef);

  constructor() {
    afterNextRender(() => void this.#watch());
  }

  async #watch(): Promise<void> {
    // The margin only works around the element that scrolls. With a margin around the screen, rows that are scrolled out
    // of view would never count as near.
    const root = await this.#element.closest('ion-content')?.getScrollElement();
    if (this.#destroyed.destroyed) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        this.appNear.emit();
      },
      { root, rootMargin: DISTANCE },
    );
    observer.observe(this.#element);
    this.#destroyed.onDestroy(() => observer.disconnect());
  }
}
