import {
  Component,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  afterRenderEffect,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';

export interface SegmentOption<K extends string = string> {
  readonly key: K;
  readonly title: string;
  /** How many wait there; nothing shows at 0. */
  readonly count?: number;
  readonly isDisabled?: boolean;
}

/**
 * The tabs of a page. In a row of words that scrolls when there are many; with `isSwitch` as parts of one track, for a few
 * ways to look at the same thing or a choice of few.
 */
@Component({
  selector: 'app-segment',
  template: `
    <div #tabs role="tablist" [class.switch]="isSwitch()">
      @for (option of options(); track option.key) {
        <button
          type="button"
          role="tab"
          [attr.aria-selected]="option.key === chosen()"
          [disabled]="option.isDisabled ?? false"
          [class.chosen]="option.key === chosen()"
          (click)="choose(option.key)"
        >
          {{ option.title }}
          @if (option.count) {
            <span class="count">{{ option.count }}</span>
          }
        </button>
      }
    </div>
  `,
  styleUrl: './segment.component.css',
  host: { '[class.track]': 'isSwitch()' },
})
export class SegmentComponent<K extends string = string> {
  readonly options = input.required<readonly SegmentOption<K>[]>();
  /** Whose page it is decides: a tap that leads elsewhere, or is refused, leaves the mark where it was. */
  readonly chosen = input<K | null>(null);
  readonly chosenChange = output<K>();
  readonly isSwitch = input(false);
  /** Each tap, also on the one that is chosen already: for tabs that lead to other pages. */
  readonly pick = output<K>();

  private readonly tabs = viewChild.required<ElementRef<HTMLElement>>('tabs');

  constructor() {
    const destroyed = inject(DestroyRef);
    afterRenderEffect(() => this.#showChosen());
    afterNextRender(() => {
      // It also reports when a page comes back whose tab was chosen while it lay hidden.
      const observer = new ResizeObserver(() => this.#showChosen());
      observer.observe(this.tabs().nativeElement);
      destroyed.onDestroy(() => observer.disconnect());
    });
  }

  /** In sight, also when it was chosen elsewhere. Scrolling it into view would move a page that slides in. */
  #showChosen(): void {
    const tabs = this.tabs().nativeElement;
    const chosen = this.chosen() && tabs.querySelector('.chosen');
    if (!chosen) return;
    const [all, one] = [tabs.getBoundingClientRect(), chosen.getBoundingClientRect()];
    tabs.scrollLeft += one.left - all.left - (all.width - one.width) / 2;
  }

  protected choose(key: K): void {
    if (key !== this.chosen()) this.chosenChange.emit(key);
    this.pick.emit(key);
  }
}
