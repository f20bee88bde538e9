import { inject, signal } from '@angular/core';
import { MessageConstants } from '@core/constants/message.constants';
import { ToastService } from '@core/feedback/toast.service';
import { isEmpty } from '@core/records/texts';

/** The error of each field: a text, true if it is just missing, or false. */
type Errors<N extends string> = Readonly<Record<N, boolean | string>>;

/** Scrolls to the first field of the form that is marked as invalid. */
export function scrollToFirstError(form: Element | null): void {
  form?.querySelector('.wrong')?.scrollIntoView({ behavior: 'smooth', block: 'center' });
}

/**
 * Marks the invalid fields of a form. Create it in a field of the page or component, pass `has('name')` to `hasError`
 * of `app-field`, and call `check` before sending the form.
 *
 * With a function, as in `new FieldErrors(() => missing(this.record()))`, it finds the invalid fields itself, and
 * removes each mark once the field is valid. Without one, the page calls `mark` and `clear`.
 */
export class FieldErrors<N extends string = string> {
  readonly #marks = signal<ReadonlyMap<N, string>>(new Map());
  readonly #toast = inject(ToastService);
  readonly #findErrors: (() => Errors<N>) | undefined;

  constructor(findErrors?: () => Errors<N>) {
    this.#findErrors = findErrors;
  }

  has(name: N): boolean {
    return this.#marks().has(name) && Boolean(this.#findErrors?.()[name] ?? true);
  }

  get isClean(): boolean {
    return this.#marks().size === 0;
  }

  /** The messages for all marked fields, each once, or "" if there are none. */
  get text(): string {
    if (this.isClean) return '';
    const texts = new Set([...this.#marks().values()].filter(Boolean));
    return [...texts].join('<br/>') || MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE;
  }

  /**
   * Whether the form can be sent. If not, marks the invalid fields and shows one message about all of them, which
   * screen readers read out.
   */
  check(): boolean {
    const isClean = this.show();
    if (!isClean) this.#toast.danger(this.text);
    return isClean;
  }

  /** Marks the fields that are invalid now. Returns true if there are none. */
  show(): boolean {
    if (this.#findErrors) {
      this.clear();
      for (const [name, error] of Object.entries(this.#findErrors()) as [N, boolean | string][])
        if (error) this.mark(name, error === true ? '' : error);
    }
    return this.isClean;
  }

  clear(name?: N): void {
    this.#marks.update((marks) => new Map(name ? [...marks].filter(([other]) => other !== name) : []));
  }

  /** Marks a field as invalid, or as missing if there is no text. */
  mark(name: N, text = ''): void {
    this.#marks.update((marks) => new Map([...marks, [name, text]]));
  }

  /** Marks those of the given fields that are empty. Returns true if there are none. */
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
