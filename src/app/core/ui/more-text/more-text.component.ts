import {
  Component,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  afterRenderEffect,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { SafePipe } from '@core/pipes/safe.pipe';

/** A long text that is cut off after some lines, with a link to see the rest. Short texts have no link. */
@Component({
  selector: 'app-more-text',
  imports: [SafePipe],
  template: `
    <div #text [class.cut]="!isOpen()" [style.--lines]="lines()" [innerHTML]="markup() | safe"></div>
    @if (isCut() || (isOpen() && less())) {
      <button
        type="button"
        class="text-button"
        [attr.aria-expanded]="isOpen()"
        (click)="isOpen.set(!isOpen())"
      >
        {{ isOpen() ? less() : 'See More' }}
      </button>
    }
  `,
  styles: `
    :host {
      display: block;
      overflow-wrap: anywhere;
      white-space: pre-line;
      user-select: text;
    }

    .cut {
      display: -webkit-box;
      overflow: hidden;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: var(--lines);
    }

    button {
      display: block;
      margin-bottom: -12px;
    }
  `,
})
export class MoreTextComponent {
  readonly markup = input<string | null>();
  readonly lines = input(20);
  /** The text of the link that cuts the text off again. Without it, there is no such link. */
  readonly less = input('');
  protected readonly text = viewChild.required<ElementRef<HTMLElement>>('text');
  protected readonly isOpen = signal(false);
  protected readonly isCut = signal(false);

  constructor() {
    const destroyed = inject(DestroyRef);
    afterRenderEffect(() => {
      this.markup();
      this.#measure();
    });
    afterNextRender(() => {
      // Also runs when a hidden page becomes visible, as a hidden text can't be measured.
      const observer = new ResizeObserver(() => this.#measure());
      observer.observe(this.text().nativeElement);
      destroyed.onDestroy(() => observer.disconnect());
    });
  }

  #measure(): void {
    const { scrollHeight, clientHeight } = this.text().nativeElement;
    this.isCut.set(!this.isOpen() && scrollHeight > clientHeight + 1);
  }
}
