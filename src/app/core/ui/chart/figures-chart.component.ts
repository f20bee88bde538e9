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
import { bandOf, curve } from './curve';

export interface ChartPoint {
  readonly label: string;
  readonly value: number;
}

/** How many points are in sight. */
const IN_SIGHT = 6;

/**
 * Which way a value goes: one line with each value over its point, opened at the latest ones. The earlier ones come by swiping.
 * `format` writes the values.
 */
@Component({
  selector: 'app-figures-chart',
  template: `
    <div #view class="view" role="group" tabindex="0" [attr.aria-label]="title()" (scroll)="follow(view)">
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
          <li [class.stop]="$index % inSight === 0" [style.--y]="point.y">
            <span class="value figure">{{ point.text }}</span>
            <i></i>
            <span class="label">{{ point.label }}</span>
          </li>
        }
      </ol>
    </div>
    @if (parts().length > 1) {
      <div class="pager" aria-hidden="true">
        @for (part of parts(); track part) {
          <i [class.current]="part === current()"></i>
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

  protected readonly inSight = IN_SIGHT;
  protected readonly view = viewChild.required<ElementRef<HTMLElement>>('view');
  /** Where the user has swiped to stays in sight when earlier points join. */
  readonly #fromEnd = signal(0);

  protected readonly columns = computed(() => Math.max(IN_SIGHT, this.points().length));
  protected readonly parts = computed(() =>
    Array.from({ length: Math.ceil(this.points().length / IN_SIGHT) }, (_, at) => at),
  );
  /** The first point in sight. */
  protected readonly first = linkedSignal(() => Math.max(0, this.points().length - IN_SIGHT));
  /** The part that is in sight. */
  protected readonly current = linkedSignal(() => this.parts().length - 1);
  protected readonly shown = computed(() => {
    const heightOf = bandOf(
      this.points().map(({ value }) => value),
      this.first(),
      IN_SIGHT,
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
      untracked(() => this.#place());
    });
    afterNextRender(() => {
      // The page may get its width only after the points have come.
      const observer = new ResizeObserver(() => this.#place());
      observer.observe(this.view().nativeElement);
      destroyed.onDestroy(() => observer.disconnect());
    });
  }

  #place(): void {
    const { nativeElement: view } = this.view();
    view.scrollLeft = view.scrollWidth - view.clientWidth - this.#fromEnd();
    // Where nothing has to move, no event tells of it.
    this.follow(view);
  }

  protected follow({ scrollLeft, scrollWidth, clientWidth }: HTMLElement): void {
    // Out of sight it has no place.
    if (!clientWidth) return;
    const fromEnd = scrollWidth - clientWidth - scrollLeft;
    this.#fromEnd.set(fromEnd);
    this.first.set(Math.round((scrollLeft / clientWidth) * IN_SIGHT));
    const last = this.parts().length - 1;
    const part = Math.min(last - 1, Math.round(scrollLeft / clientWidth));
    this.current.set(fromEnd < 2 ? last : part);
  }
}
