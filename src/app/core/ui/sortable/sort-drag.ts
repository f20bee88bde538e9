/** While the finger is within this distance of an edge, the list scrolls, at most this fast per frame. In pixels. */
const EDGE = 72;
const SPEED = 14;

interface Place {
  readonly row: HTMLElement;
  readonly top: number;
  readonly height: number;
}

/** The element that scrolls the given one. For a page, Ionic keeps it in a shadow root. */
export function scrollerOf(element: Element): Element {
  const content = element.closest('ion-content')?.shadowRoot?.querySelector('[part=scroll]');
  return content ?? document.scrollingElement ?? document.documentElement;
}

/**
 * Sizes are measured right after a change, so there must be no transition. Phones with reduced motion still have short
 * ones.
 */
const stopTransitions = ({ style }: HTMLElement) => style.setProperty('transition', 'none', 'important');

/**
 * A row that the user is dragging. The other rows make room for it, and the list scrolls while the finger is near an
 * edge. During the drag, the list has the class `sorting`, in which rows may shrink, and the row has `held`.
 */
export class SortDrag {
  readonly from: number;
  readonly #list: HTMLElement;
  readonly #row: HTMLElement;
  readonly #scroller: Element;
  readonly #places: readonly Place[];
  readonly #start: number;
  /** Where the drag started on the screen. */
  readonly #startY: number;
  /** Whether the rows shrink during a drag. Only then does the list have to scroll to keep the row under the finger. */
  readonly #isShrunken: boolean;
  #y: number;
  #to: number;
  #frame = 0;

  constructor(list: HTMLElement, row: HTMLElement, y: number) {
    this.#list = list;
    this.#row = row;
    this.#scroller = scrollerOf(list);
    this.#y = this.#startY = y;
    const rows = [...list.children].filter((child) => child instanceof HTMLElement);
    this.from = this.#to = rows.indexOf(row);

    for (const element of [list, ...rows]) stopTransitions(element);
    const { offsetHeight } = list;
    list.classList.add('sorting');
    row.classList.add('held');
    this.#isShrunken = list.offsetHeight !== offsetHeight;
    // Room to scroll the shrunken row back under the finger, even at the end of the list.
    if (this.#isShrunken) list.style.paddingBlock = `${this.#scroller.clientHeight}px`;
    this.#bringTo(y);
    this.#start = y + this.#scroller.scrollTop;
    this.#places = rows.map((other) => ({
      row: other,
      top: other.getBoundingClientRect().top + this.#scroller.scrollTop,
      height: other.offsetHeight,
    }));
    this.#frame = requestAnimationFrame(this.#scroll);
  }

  /** The new index of the row, if it were dropped now. */
  get to(): number {
    return this.#to;
  }

  move(y: number): void {
    this.#y = y;
    const { top, height } = this.#places[this.from];
    const distance = y + this.#scroller.scrollTop - this.#start;
    this.#row.style.transform = `translateY(${distance}px)`;
    const [upper, lower] = [top + distance, top + distance + height];
    // The row has passed another one when it covers half of it.
    const passed = this.#places.filter((place, index) => {
      const middle = place.top + place.height / 2;
      return index > this.from ? lower > middle : index < this.from && upper < middle;
    });
    const to = distance > 0 ? this.from + passed.length : this.from - passed.length;
    if (to === this.#to) return;
    this.#to = to;
    this.#places.forEach((place, index) => {
      if (index === this.from) return;
      const step = index > this.from && index <= to ? -height : index < this.from && index >= to ? height : 0;
      place.row.style.transform = step ? `translateY(${step}px)` : '';
    });
  }

  /**
   * Stops scrolling. The rows stay where they are until `tidy`, which is called once they are drawn in their new order.
   */
  release(): void {
    cancelAnimationFrame(this.#frame);
  }

  tidy(): void {
    this.release();
    this.#row.classList.remove('held');
    this.#list.classList.remove('sorting');
    const moved = [this.#list, ...this.#places.map(({ row }) => row)];
    for (const { style } of moved) style.removeProperty('transform');
    this.#list.style.removeProperty('padding-block');
    this.#bringTo(this.#y);
    for (const { style } of moved) style.removeProperty('transition');
    // Rows that are drawn for the first time may have a different height than expected.
    requestAnimationFrame(() => requestAnimationFrame(() => this.#bringTo(this.#y)));
  }

  #bringTo(y: number): void {
    if (!this.#isShrunken) return;
    const { top, height } = this.#row.getBoundingClientRect();
    // Keep the top of a tall row visible, as that's where the user held it.
    this.#scroller.scrollTop += top + Math.min(height, 52) / 2 - y;
  }

  readonly #scroll = (): void => {
    const { top, bottom } = this.#scroller.getBoundingClientRect();
    const beyond = Math.min(0, this.#y - top - EDGE) + Math.max(0, this.#y - bottom + EDGE);
    const [first, last] = [this.#places[0], this.#places[this.#places.length - 1]];
    const from = this.#scroller.scrollTop;
    const isEndVisible = beyond < 0 ? first.top - from >= top : last.top + last.height - from <= bottom;
    // Picking up a row near an edge doesn't scroll until the user moves it towards that edge.
    const isTowardsEdge = beyond * (this.#y - this.#startY) > 0;
    if (isTowardsEdge && !isEndVisible) {
      this.#scroller.scrollTop += Math.max(-SPEED, Math.min(SPEED, (beyond / EDGE) * SPEED));
      this.move(this.#y);
    }
    this.#frame = requestAnimationFrame(this.#scroll);
  };
}
