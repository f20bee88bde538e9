import { type WritableSignal, effect, inject, untracked } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';
import { isEqual } from '@core/records/objects';
import { Drafts } from '@core/session/drafts';

/** Nobody has to wait for a large form to be stored at each letter. */
const PAUSE = 500;

interface Form<T> {
  readonly content: WritableSignal<T>;
  /** The content as the service has it. */
  readonly stored: () => T;
  /** Tells the record from others of its kind. */
  readonly of: () => string;
}

/**
 * Keeps what is written in a form until it is saved or given up: the phone may run out of memory, or the session end. Make it in
 * a field. `resume` finds it when the form is opened again, `drop` belongs after a save and where the user gives it up, and
 * `keep` before it is sent.
 */
export class FormDraft<T extends object> {
  readonly #alert = inject(AlertService);
  readonly #drafts: Drafts<T>;
  #waiting?: ReturnType<typeof setTimeout>;

  /** `kind` is what the user reads: "workout plan". */
  constructor(
    private readonly kind: string,
    private readonly form: Form<T>,
  ) {
    this.#drafts = new Drafts<T>(kind);
    effect((onCleanup) => {
      if (form.content() === untracked(form.stored)) return;
      this.#waiting = setTimeout(() => this.keep(), PAUSE);
      onCleanup(() => clearTimeout(this.#waiting));
    });
  }

  /** What was written the last time and never saved, if the user wants to go on from there. */
  async resume(name: string): Promise<T | null> {
    const draft = this.#drafts.find(this.form.of());
    if (!draft) return null;
    const answer = await this.#alert.ask({
      header: `Unsaved ${this.kind}`,
      message: markup`You have already worked on ${name}, but not saved it. Do you want to go on from there?`,
    });
    if (answer === 'no') this.drop();
    return answer === 'yes' ? draft : null;
  }

  keep(): void {
    const content = this.form.content();
    if (isEqual(content, this.form.stored())) this.drop();
    else this.#drafts.keep(this.form.of(), content);
  }

  drop(): void {
    clearTimeout(this.#waiting);
    this.#drafts.drop(this.form.of());
  }
}
