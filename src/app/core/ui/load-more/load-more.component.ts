import { Component, DestroyRef, ElementRef, inject, input, signal } from '@angular/core';

/** How far below the screen the next rows are loaded, in pixels, so that the user doesn't have to wait for them. */
const PRELOAD_DISTANCE = 1500;

/** Loads the next rows when the user scrolls near the end of a list. `app-list-frame` includes it. */
@Component({
  selector: 'app-load-more',
  template: `
    <span class="spinner" aria-hidden="true"></span>
    <span>{{ text() }}</span>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 10px;
      min-height: 60px;
      color: var(--text-2);
      font-size: 14px;
      /*
       * Otherwise the browser would keep this element in view when rows are added above it, and the whole list would
       * load.
       */
      overflow-anchor: none;
    }

    .spinner {
      width: 18px;
      height: 18px;
    }
  `,
  host: { '[attr.aria-busy]': 'isLoading()' },
})
export class LoadMoreComponent {
  readonly load = input.required<() => unknown>();
  readonly text = input('Loading more...');
  protected readonly isLoading = signal(false);

  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    const observer = new IntersectionObserver(
      async (entries) => {
        if (!entries.at(-1)?.isIntersecting || this.isLoading()) return;
        this.isLoading.set(true);
        try {
          await this.#fill();
        } finally {
          this.isLoading.set(false);
          // Observing it again reports whether it is still near the screen.
          observer.unobserve(this.#element);
          if (this.#element.isConnected) observer.observe(this.#element);
        }
      },
      { rootMargin: `${PRELOAD_DISTANCE}px` },
    );
    observer.observe(this.#element);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  /** After fast scrolling, several loads may be needed. */
  async #fill(): Promise<void> {
    do {
      await this.load()();
      await new Promise(requestAnimationFrame);
    } while (this.#isNear());
  }

  #isNear(): boolean {
    const { top, height } = this.#element.getBoundingClientRect();
    return height > 0 && top < innerHeight + PRELOAD_DISTANCE;
  }
}
