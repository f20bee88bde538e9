import { inject, signal } from '@angular/core';
import type { Typed } from '@core/page/typed';
import { merge } from '@core/records/merge';
import { LatestLoad } from './latest-load';
import { type Edit, MergeService, type Saved } from './merge.service';

export type Changes<T extends object> = Omit<Edit<T>, 'opened' | 'typed' | 'read'>;

interface Form<T extends object> {
  /** What the user reads when it can't be loaded: "invoice settings". */
  readonly name: () => string;
  /** Holds the stored record and the changed one. */
  readonly typed: Typed<T>;
  /** Asks the service. Without an answer it rejects, so that nobody takes that for an empty record. */
  readonly read: () => Promise<T>;
}

/**
 * One record that is shown, changed and stored whole. What has never arrived can't be changed or saved, and what arrives late
 * leaves alone what was typed. Make it in a field.
 */
export class EditedRecord<T extends object> {
  readonly #merges = inject(MergeService);
  readonly #latest = new LatestLoad();
  readonly hasFailed = this.#latest.hasFailed;
  readonly refusal = this.#latest.refusal;
  readonly #isLoaded = signal(false);
  readonly isLoaded = this.#isLoaded.asReadonly();

  constructor(private readonly form: Form<T>) {}

  get name(): string {
    return this.form.name();
  }

  /** Loads it, again if need be. It never rejects. */
  readonly load = (): Promise<void> => {
    const { opened, form } = this.form.typed;
    const [isLoaded, stored, shown] = [this.isLoaded(), opened(), form()];
    return this.#latest.run(this.form.read(), (arrived) => {
      // What was changed before and not saved yet stays as well, unless others have changed the same.
      const latest = isLoaded ? merge(stored, shown, arrived).theirs : arrived;
      this.#show(arrived, merge(shown, form(), latest).mine);
      this.#isLoaded.set(true);
    });
  };

  /**
   * Sends the record as the service has it by now, with what was changed here: somebody else may have changed it meanwhile.
   * The form goes on with what was sent.
   */
  async save(edit: Changes<T>, typed: T = this.form.typed.form()): Promise<Saved<T> | null> {
    if (!this.isLoaded()) return null;
    const { opened, form } = this.form.typed;
    const { read } = this.form;
    const saved = await this.#merges.save({ form: this.form.typed, ...edit, opened: opened(), typed, read });
    if (saved) this.#show(saved.record, merge(typed, form(), saved.record).mine);
    return saved;
  }

  #show(stored: T, shown: T): void {
    this.form.typed.opened.set(stored);
    this.form.typed.form.set(shown);
  }
}
