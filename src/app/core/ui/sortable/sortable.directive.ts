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

/** How far a finger slips at most in a tap, and how long it rests. */
const TAP = { distance: 8, time: 500 };

export interface Moved {
  readonly from: number;
  readonly to: number;
}

/**
 * A list whose rows are moved by their handles, also a list within a row of another one. All its children are rows; `moveItem`
 * does what `sorted` tells. Between `.sorting` and `.held` the page says how rows look meanwhile: large ones should shrink.
 *
 *     <div appSortable (sorted)="move($event)">
 *       @for (group of groups(); track group.key) { <section>… <app-sort-handle label="Move group" /></section> }
 *     </div>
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

  /** A finger that only taps moves nothing, and is told to `tapped`. */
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
    // On the document, as the row may go meanwhile.
    const listen = (
      name: 'pointermove' | 'pointerup' | 'pointercancel',
      act: (y: number, at: number) => void,
    ) =>
      document.addEventListener(
        name,
        (event) => {
          if (event.pointerId === pointerId) act(event.clientY, event.timeStamp);
        },
        { signal: listening.signal },
      );
    listen('pointermove', (y) => drag.move(y));
    listen('pointerup', (y, at) => {
      this.#drop(drag, drag.to);
      if (Math.abs(y - clientY) < TAP.distance && at - timeStamp < TAP.time) tapped();
    });
    listen('pointercancel', () => this.#drop(drag, drag.from));
  }

  /** Moves the row of a handle by one place. */
  step(handle: HTMLElement, by: 1 | -1): void {
    const row = this.#rowOf(handle);
    if (!row || this.#held()) return;
    const from = [...this.#list.children].indexOf(row);
    const to = from + by;
    if (to < 0 || to >= this.#list.children.length) return;
    this.sorted.emit({ from, to });
    // At once: a key held down steps on before the next frame, and counts from where the row stands by then.
    this.#app.tick();
  }

  /** "2 of 5" */
  placeOf(handle: HTMLElement): string {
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
