import {
  Component,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  afterRenderEffect,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { curve, heightScale } from './curve';

export interface ChartPoint {
  readonly label: string;
  readonly value: number;
}

/** Number of points visible at once. */
const VISIBLE_COUNT = 6;

/**
 * A chart of one value over time, such as a client's weight, with each value written above its point. It shows the
 * latest points first, and the user can swipe to earlier ones.
 */
@Component({
  selector: 'app-figures-chart',
  template: `
    <div
      #view
      class="view"
      role="group"
      tabindex="0"
      [attr.aria-label]="title()"
      (scroll)="trackScroll(view)"
    >
      <ol [style.--columns]="columns()">
        @if (line(); as path) {
          <li class="line" aria-hidden="true">
            <svg [attr.viewBox]="'0 0 ' + columns() + ' 100'" preserveAspectRatio="none">
              <path class="ground" [attr.d]="path + 'V100H0.5Z'" />
              <path class="stroke" [attr.d]="path" />
            </svg>
          </li>
        }
        @for (point of shown(); track $index) {
          <li [class.stop]="$index % visibleCount === 0" [style.--y]="point.y">
            <span class="value figure">{{ point.text }}</span>
            <i></i>
            <span class="label">{{ point.label }}</span>
          </li>
        }
      </ol>
    </div>
    @if (dots().length > 1) {
      <div class="pager" aria-hidden="true">
        @for (dot of dots(); track dot) {
          <i [class.current]="dot === current()"></i>
        }
      </div>
    }
  `,
  styleUrl: './figures-chart.component.css',
})
export class FiguresChartComponent {
  readonly points = input.required<readonly ChartPoint[]>();
  readonly title = input('');
  readonly format = input<(value: number) => string>(String);

  protected readonly visibleCount = VISIBLE_COUNT;
  protected readonly view = viewChild.required<ElementRef<HTMLElement>>('view');
  /** The scroll position, measured from the end, so that it stays the same when earlier points are added. */
  readonly #fromEnd = signal(0);

  protected readonly columns = computed(() => Math.max(VISIBLE_COUNT, this.points().length));
  protected readonly dots = computed(() =>
    Array.from({ length: Math.ceil(this.points().length / VISIBLE_COUNT) }, (_, index) => index),
  );
  /** The index of the first visible point. */
  protected readonly first = linkedSignal(() => Math.max(0, this.points().length - VISIBLE_COUNT));
  /** The index of the highlighted dot below the chart. */
  protected readonly current = linkedSignal(() => this.dots().length - 1);
  protected readonly shown = computed(() => {
    const heightOf = heightScale(
      this.points().map(({ value }) => value),
      this.first(),
      VISIBLE_COUNT,
    );
    return this.points().map(({ label, value }) => ({
      label,
      text: this.format()(value),
      y: heightOf(value),
    }));
  });
  protected readonly line = computed(() =>
    this.points().length > 1 ? curve(this.shown().map(({ y }) => y)) : '',
  );

  constructor() {
    const destroyed = inject(DestroyRef);
    afterRenderEffect(() => {
      this.points();
      untracked(() => this.#restoreScroll());
    });
    afterNextRender(() => {
      // The page may only get its width after the points have loaded.
      const observer = new ResizeObserver(() => this.#restoreScroll());
      observer.observe(this.view().nativeElement);
      destroyed.onDestroy(() => observer.disconnect());
    });
  }

  #restoreScroll(): void {
    const { nativeElement: view } = this.view();
    view.scrollLeft = view.scrollWidth - view.clientWidth - this.#fromEnd();
    // There is no scroll event if the position stays the same.
    this.trackScroll(view);
  }

  protected trackScroll({ scrollLeft, scrollWidth, clientWidth }: HTMLElement): void {
    // A hidden chart has no scroll position.
    if (!clientWidth) return;
    const fromEnd = scrollWidth - clientWidth - scrollLeft;
    this.#fromEnd.set(fromEnd);
    this.first.set(Math.round((scrollLeft / clientWidth) * VISIBLE_COUNT));
    const last = this.dots().length - 1;
    const dot = Math.min(last - 1, Math.round(scrollLeft / clientWidth));
    this.current.set(fromEnd < 2 ? last : dot);
  }
}
