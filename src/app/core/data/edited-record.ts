import { type WritableSignal, computed, inject, signal } from '@angular/core';
import { merge } from '@core/records/merge';
import { LatestLoad } from './latest-load';
import { type Edit, MergeService, type Saved } from './merge.service';

export type Changes<T extends object> = Omit<Edit<T>, 'opened' | 'typed' | 'read'>;

interface Form<T> {
  /** What the user reads when it can't be loaded: "invoice settings". */
  readonly name: () => string;
  /** What the form shows and changes. */
  readonly shown: () => WritableSignal<T>;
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
  /** As the service has it; nothing until it has come. */
  readonly stored = signal<T | null>(null);
  readonly isLoaded = computed(() => this.stored() !== null);

  /** For `Typed`, which asks before what was changed here is lost. */
  readonly held = {
    isThere: this.isLoaded,
    opened: (): T => this.stored() ?? this.form.shown()(),
    now: (): T => this.form.shown()(),
    resume: ({ content, begun }: { readonly content: T; readonly begun: T }): void => {
      this.stored.set(begun);
      this.form.shown().set(content);
    },
  };

  constructor(private readonly form: Form<T>) {}

  get name(): string {
    return this.form.name();
  }

  /** Loads it, again if need be. It never rejects. */
  readonly load = (): Promise<void> => {
    const record = this.form.shown();
    const [stored, shown] = [this.stored(), record()];
    return this.#latest.run(this.form.read(), (arrived) => {
      // What was changed before and not saved yet stays as well, unless others have changed the same.
      const latest = stored ? merge(stored, shown, arrived).theirs : arrived;
      record.update((typed) => merge(shown, typed, latest).mine);
      this.stored.set(arrived);
    });
  };

  /**
   * Sends the record as the service has it by now, with what was changed here: somebody else may have changed it meanwhile.
   * The form goes on with what was sent.
   */
  async save(edit: Changes<T>, typed: T = this.form.shown()()): Promise<Saved<T> | null> {
    const [record, opened] = [this.form.shown(), this.stored()];
    if (!opened) return null;
    const saved = await this.#merges.save({ ...edit, opened, typed, read: this.form.read });
    if (!saved) return null;
    record.update((shown) => merge(typed, shown, saved.record).mine);
    this.stored.set(saved.record);
    return saved;
  }
}
