import { Component, DestroyRef, ElementRef, inject, input, signal } from '@angular/core';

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

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const observer = new IntersectionObserver(
      async ([entry]) => {
        if (!entry.isIntersecting || this.isLoading()) return;
        this.isLoading.set(true);
        try {
          await this.load()();
        } finally {
          this.isLoading.set(false);
          // Observed anew, it reports again when the new rows don't fill the screen.
          observer.unobserve(element);
          if (element.isConnected) observer.observe(element);
        }
      },
      { rootMargin: '300px' },
    );
    observer.observe(element);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
