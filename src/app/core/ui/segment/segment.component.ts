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
  /** The number of items that are waiting there. Hidden if it is 0. */
  readonly count?: number;
  readonly isDisabled?: boolean;
}

/**
 * Tabs within a page, as a row that scrolls if there are many. With `isSwitch` they look like one switch, for choosing
 * between a few options or between views of the same data. If each tab has its own address, use `app-routed-tabs`.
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
  /** Only the page changes this, so the marker doesn't move if a tap is refused or leads to another page. */
  readonly chosen = input<K | null>(null);
  readonly chosenChange = output<K>();
  readonly isSwitch = input(false);
  /** Emits on every tap, even on the chosen tab. For tabs that lead to other pages. */
  readonly pick = output<K>();

  private readonly tabs = viewChild.required<ElementRef<HTMLElement>>('tabs');

  constructor() {
    const destroyed = inject(DestroyRef);
    afterRenderEffect(() => this.#showChosen());
    afterNextRender(() => {
      // Also runs when a hidden page is shown again, as its tab may have changed.
      const observer = new ResizeObserver(() => this.#showChosen());
      observer.observe(this.tabs().nativeElement);
      destroyed.onDestroy(() => observer.disconnect());
    });
  }

  /** Scrolls to the chosen tab. `scrollIntoView` would also move a page that is sliding in. */
  #showChosen(): void {
    const tabs = this.tabs().nativeElement;
    const chosen = this.chosen() && tabs.querySelector('.chosen');
    if (!chosen) return;
    const [all, one] = [tabs.getBoundingClientRect(), chosen.getBoundingClientRect()];
    // A tab that is already visible stays where it is, so that a second tap doesn't hit the next one.
    if (one.left >= all.left && one.right <= all.right) return;
    tabs.scrollLeft += one.left - all.left - (all.width - one.width) / 2;
  }

  protected choose(key: K): void {
    if (key !== this.chosen()) this.chosenChange.emit(key);
    this.pick.emit(key);
  }
}
