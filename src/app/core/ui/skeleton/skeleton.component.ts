import { Component, computed, input } from '@angular/core';

/**
 * What the rows will show: a person or named thing, something for sale, a menu entry, one to four lines, a title above
 * some facts, or events by day.
 */
export type SkeletonKind =
  'person' | 'card' | 'menu' | 'line' | 'lines' | 'three-lines' | 'four-lines' | 'facts' | 'event';

/** The number of bars below the title. */
const FURTHER_BARS: Partial<Record<SkeletonKind, number>> = {
  card: 1,
  lines: 1,
  'three-lines': 2,
  'four-lines': 3,
  facts: 4,
};

const WIDTHS = [
  [58, 74],
  [44, 62],
  [66, 68],
  [52, 80],
  [48, 56],
];

/** Grey bars in the layout of a list, shown while it loads. `app-list-frame` includes them. */
@Component({
  selector: 'app-skeleton',
  template: `
    @for (row of rows(); track $index) {
      <div class="line">
        @if (hasPicture()) {
          <i class="picture"></i>
        }
        <div class="texts">
          <i [style.width.%]="row[0]"></i>
          @for (bar of further(); track $index) {
            <i class="second" [style.width.%]="row[1] - $index * 9"></i>
          }
        </div>
      </div>
    }
  `,
  styleUrl: './skeleton.component.css',
  host: { '[class]': 'kind()', 'aria-busy': 'true', 'aria-label': 'Loading' },
})
export class SkeletonComponent {
  readonly kind = input<SkeletonKind>('person');
  readonly count = input(10);
  protected readonly hasPicture = computed(() => ['person', 'card', 'menu'].includes(this.kind()));
  protected readonly further = computed(() => Array.from({ length: FURTHER_BARS[this.kind()] ?? 0 }));
  protected readonly rows = computed(() =>
    Array.from({ length: this.count() }, (_, index) => WIDTHS[index % WIDTHS.length]),
  );
}
