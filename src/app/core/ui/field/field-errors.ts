import { inject, signal } from '@angular/core';
import { MessageConstants } from '@core/constants/message.constants';
import { ToastService } from '@core/feedback/toast.service';
import { isEmpty } from '@core/records/texts';

/** What is wrong with each field: a text that says it, or just that it is. */
type Faults<N extends string> = Readonly<Record<N, boolean | string>>;

/** Brings the first field of a form that is marked as wrong into sight. */
export function scrollToFirstError(form: Element | null): void {
  form?.querySelector('.wrong')?.scrollIntoView({ behavior: 'smooth', block: 'center' });
}

/**
 * The fields of a form that are marked as wrong, which `app-field` shows. A form that is sent asks `check` first. Make it in a
 * field of the page or component.
 *
 * Told which fields are wrong, `new FieldErrors(() => missing(this.record()))`, it marks them by itself, and each mark goes
 * once its field is right. Otherwise the page marks and clears them.
 */
export class FieldErrors<N extends string = string> {
  readonly #marks = signal<ReadonlyMap<N, string>>(new Map());
  readonly #toast = inject(ToastService);
  readonly #wrong: (() => Faults<N>) | undefined;

  constructor(wrong?: () => Faults<N>) {
    this.#wrong = wrong;
  }

  has(name: N): boolean {
    return this.#marks().has(name) && Boolean(this.#wrong?.()[name] ?? true);
  }

  get isClean(): boolean {
    return this.#marks().size === 0;
  }

  /** What to tell about the marked fields, each text once; "" when there are none. */
  get text(): string {
    if (this.isClean) return '';
    const texts = new Set([...this.#marks().values()].filter(Boolean));
    return [...texts].join('<br/>') || MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE;
  }

  /** Whether the form may be sent. If not, what is wrong is marked, and one message tells all of it, also to who only hears. */
  check(): boolean {
    const isClean = this.show();
    if (!isClean) this.#toast.danger(this.text);
    return isClean;
  }

  /** Marks what is wrong now, and tells whether nothing is. */
  show(): boolean {
    if (this.#wrong) {
      this.clear();
      for (const [name, fault] of Object.entries(this.#wrong()) as [N, boolean | string][])
        if (fault) this.mark(name, fault === true ? '' : fault);
    }
    return this.isClean;
  }

  clear(name?: N): void {
    this.#marks.update((marks) => new Map(name ? [...marks].filter(([other]) => other !== name) : []));
  }

  /** Marks a field. Without a text it counts as one that isn't filled in. */
  mark(name: N, text = ''): void {
    this.#marks.update((marks) => new Map([...marks, [name, text]]));
  }

  /** Marks those of the record's fields that are empty, and tells whether all are filled in. */
  require<K extends N>(
    record: Readonly<Partial<Record<K, unknown>>>,
    names: readonly K[],
    text?: string,
  ): boolean {
    const empty = names.filter((name) => isEmpty(record[name]));
    for (const name of empty) this.mark(name, text);
    return empty.length === 0;
  }
}
