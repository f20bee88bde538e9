import { Component, DestroyRef, ElementRef, inject, input, signal } from '@angular/core';

/** How far ahead of the screen the next rows are there, so that nobody waits for them. */
const AHEAD = 1500;

/** Stands after the last row, and asks for the next ones as soon as it can be seen. */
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
      /* Held in sight by the browser while rows come above it, it would ask for all there are. */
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
          // Observed anew, it reports again what has changed meanwhile.
          observer.unobserve(this.#element);
          if (this.#element.isConnected) observer.observe(this.#element);
        }
      },
      { rootMargin: `${AHEAD}px` },
    );
    observer.observe(this.#element);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  /** A quick hand scrolls several steps at once. */
  async #fill(): Promise<void> {
    do {
      await this.load()();
      await new Promise(requestAnimationFrame);
    } while (this.#isNear());
  }

  #isNear(): boolean {
    const { top, height } = this.#element.getBoundingClientRect();
    return height > 0 && top < innerHeight + AHEAD;
  }
}
