import { inject, signal } from '@angular/core';
import type { EditedForm } from '@core/page/edited-form';
import { merge } from '@core/records/merge';
import { LatestLoad } from './latest-load';
import { type Edit, MergeService, type Saved } from './merge.service';

export type Changes<T extends object> = Omit<Edit<T>, 'opened' | 'typed' | 'read'>;

interface Form<T extends object> {
  /** The name in the message if loading fails, such as "invoice settings". */
  readonly name: () => string;
  /** The original record and the edited one. */
  readonly edited: EditedForm<T>;
  /** Loads the record. Must reject if that fails, as an empty record could be saved over the real one. */
  readonly read: () => Promise<T>;
}

/**
 * One record that is loaded, edited and saved as a whole, such as a page of settings. It can't be edited or
 * saved until it has loaded, and reloading keeps unsaved changes. Create it in a field initialiser.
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

  /** Loads or reloads the record. Never rejects. */
  readonly load = (): Promise<void> => {
    const { opened, form } = this.form.edited;
    const [isLoaded, stored] = [this.isLoaded(), opened()];
    return this.#latest.run(this.form.read(), (arrived) => {
      const { mine, base } = merge(stored, form(), arrived);
      this.#show(isLoaded ? base : arrived, mine);
      this.#isLoaded.set(true);
    });
  };

  /**
   * Saves the user's changes in the latest version of the record, as another user may have changed it too.
   * The form then shows what was saved.
   */
  async save(edit: Changes<T>, typed: T = this.form.edited.form()): Promise<Saved<T> | null> {
    if (!this.isLoaded()) return null;
    const { opened, form } = this.form.edited;
    const { read } = this.form;
    const saved = await this.#merges.save({ form: this.form.edited, ...edit, opened: opened(), typed, read });
    if (saved) this.#show(saved.record, merge(typed, form(), saved.record).mine);
    return saved;
  }

  #show(stored: T, shown: T): void {
    this.form.edited.opened.set(stored);
    this.form.edited.form.set(shown);
  }
}
