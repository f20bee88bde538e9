import {
  ApplicationRef,
  DestroyRef,
  Directive,
  ElementRef,
  Injector,
  afterNextRender,
  inject,
  output,
  signal,
} from '@angular/core';
import { SortDrag } from './sort-drag';

/** The longest movement in pixels and time in milliseconds that still count as a tap. */
const TAP = { distance: 8, time: 500 };

export interface Moved {
  readonly from: number;
  readonly to: number;
}

/**
 * A list whose rows the user can move by an `app-sort-handle`. All its child elements are rows, and a row can contain
 * another such list. When `sorted` emits, reorder the data with `moveItem`.
 *
 *     <div appSortable (sorted)="move($event)">
 *       @for (group of groups(); track group.key) { <section>… <app-sort-handle label="Move group" /></section> }
 *     </div>
 *
 * Large rows should shrink while one is moved: the list then has the class `sorting`, and the row `held`.
 */
@Directive({ selector: '[appSortable]' })
export class SortableDirective {
  readonly #list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly #app = inject(ApplicationRef);
  readonly sorted = output<Moved>();

  readonly #held = signal<{ readonly drag: SortDrag; readonly listening: AbortController } | null>(null);

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.#held()?.listening.abort();
      this.#held()?.drag.release();
    });
  }

  /** Starts to drag a row. If the user only taps the handle, nothing moves and `tapped` is called. */
  hold(
    handle: HTMLElement,
    { pointerId, clientY, isPrimary, button, timeStamp }: PointerEvent,
    tapped: () => unknown,
  ): void {
    const row = this.#rowOf(handle);
    if (this.#held() || !row || !isPrimary || button) return;
    const drag = new SortDrag(this.#list, row, clientY);
    const listening = new AbortController();
    this.#held.set({ drag, listening });
    // On the document, as the row may be removed during the drag.
    const listen = (
      name: 'pointermove' | 'pointerup' | 'pointercancel',
      act: (y: number, time: number) => void,
    ) =>
      document.addEventListener(
        name,
        (event) => {
          if (event.pointerId === pointerId) act(event.clientY, event.timeStamp);
        },
        { signal: listening.signal },
      );
    listen('pointermove', (y) => drag.move(y));
    listen('pointerup', (y, time) => {
      this.#drop(drag, drag.to);
      if (Math.abs(y - clientY) < TAP.distance && time - timeStamp < TAP.time) tapped();
    });
    listen('pointercancel', () => this.#drop(drag, drag.from));
  }

  /** Moves the handle's row up or down by one. */
  step(handle: HTMLElement, by: 1 | -1): void {
    const row = this.#rowOf(handle);
    if (!row || this.#held()) return;
    const from = [...this.#list.children].indexOf(row);
    const to = from + by;
    if (to < 0 || to >= this.#list.children.length) return;
    this.sorted.emit({ from, to });
    // Immediately: while a key is held down, the next step comes before the next frame, and needs the new order.
    this.#app.tick();
  }

  /** "2 of 5" */
  positionOf(handle: HTMLElement): string {
    const rows = [...this.#list.children];
    return `${rows.findIndex((row) => row.contains(handle)) + 1} of ${rows.length}`;
  }

  #drop(drag: SortDrag, to: number): void {
    this.#held()?.listening.abort();
    drag.release();
    if (to !== drag.from) this.sorted.emit({ from: drag.from, to });
    afterNextRender(
      () => {
        drag.tidy();
        this.#held.set(null);
      },
      { injector: this.#injector },
    );
  }

  #rowOf(handle: Element): HTMLElement | undefined {
    return [...this.#list.children].find(
      (child): child is HTMLElement => child instanceof HTMLElement && child.contains(handle),
    );
  }
}
