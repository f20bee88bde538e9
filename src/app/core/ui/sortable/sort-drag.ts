/** How near to the edge of what scrolls a finger makes it scroll, and how fast at most, in pixels. */
const EDGE = 72;
const SPEED = 14;

interface Place {
  readonly row: HTMLElement;
  readonly top: number;
  readonly height: number;
}

/** What scrolls around an element: Ionic keeps that of a page in a room of its own. */
export function scrollerOf(element: Element): Element {
  const content = element.closest('ion-content')?.shadowRoot?.querySelector('[part=scroll]');
  return content ?? document.scrollingElement ?? document.documentElement;
}

/** What is measured right after a change must be there at once, also where phones ask for short transitions. */
const hold = ({ style }: HTMLElement) => style.setProperty('transition', 'none', 'important');

/**
 * A row of a list that is held by a finger. While it is, the list has the class `sorting`, in which its rows may shrink,
 * and the row has `held`. The rows make way as it passes them, and the list scrolls on while the finger rests at an edge.
 */
export class SortDrag {
  readonly from: number;
  readonly #list: HTMLElement;
  readonly #row: HTMLElement;
  readonly #scroller: Element;
  readonly #places: readonly Place[];
  readonly #start: number;
  /** Where the finger took it up. */
  readonly #takenAt: number;
  /** Its rows are smaller while one is held. Otherwise all stays where it is. */
  readonly #isShrunken: boolean;
  #y: number;
  #to: number;
  #frame = 0;

  constructor(list: HTMLElement, row: HTMLElement, y: number) {
    this.#list = list;
    this.#row = row;
    this.#scroller = scrollerOf(list);
    this.#y = this.#takenAt = y;
    const rows = [...list.children].filter((child) => child instanceof HTMLElement);
    this.from = this.#to = rows.indexOf(row);

    for (const element of [list, ...rows]) hold(element);
    const { offsetHeight } = list;
    list.classList.add('sorting');
    row.classList.add('held');
    this.#isShrunken = list.offsetHeight !== offsetHeight;
    // Room to bring the shrunken row back under the finger, wherever the list ends.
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

  /** Where the row would stand now. */
  get to(): number {
    return this.#to;
  }

  move(y: number): void {
    this.#y = y;
    const { top, height } = this.#places[this.from];
    const way = y + this.#scroller.scrollTop - this.#start;
    this.#row.style.transform = `translateY(${way}px)`;
    const [upper, lower] = [top + way, top + way + height];
    // Half of a row is enough to pass it.
    const passed = this.#places.filter((place, at) => {
      const middle = place.top + place.height / 2;
      return at > this.from ? lower > middle : at < this.from && upper < middle;
    });
    const to = way > 0 ? this.from + passed.length : this.from - passed.length;
    if (to === this.#to) return;
    this.#to = to;
    this.#places.forEach((place, at) => {
      if (at === this.from) return;
      const step = at > this.from && at <= to ? -height : at < this.from && at >= to ? height : 0;
      place.row.style.transform = step ? `translateY(${step}px)` : '';
    });
  }

  /** The rows stay where they were drawn until `tidy`, which follows once their new order is there. */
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
    // What wasn't drawn until now may turn out higher or lower.
    requestAnimationFrame(() => requestAnimationFrame(() => this.#bringTo(this.#y)));
  }

  #bringTo(y: number): void {
    if (!this.#isShrunken) return;
    const { top, height } = this.#row.getBoundingClientRect();
    // A tall row shows its first lines, by which it was held.
    this.#scroller.scrollTop += top + Math.min(height, 52) / 2 - y;
  }

  readonly #scroll = (): void => {
    const { top, bottom } = this.#scroller.getBoundingClientRect();
    const beyond = Math.min(0, this.#y - top - EDGE) + Math.max(0, this.#y - bottom + EDGE);
    const [first, last] = [this.#places[0], this.#places[this.#places.length - 1]];
    const from = this.#scroller.scrollTop;
    const isInSight = beyond < 0 ? first.top - from >= top : last.top + last.height - from <= bottom;
    // Who takes up a row near an edge doesn't mean to go there yet.
    const isMeant = beyond * (this.#y - this.#takenAt) > 0;
    if (isMeant && !isInSight) {
      this.#scroller.scrollTop += Math.max(-SPEED, Math.min(SPEED, (beyond / EDGE) * SPEED));
      this.move(this.#y);
    }
    this.#frame = requestAnimationFrame(this.#scroll);
  };
}
