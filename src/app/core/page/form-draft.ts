import { effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import { AlertService, type Question } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';
import { isEqual } from '@core/records/objects';
import { Drafts } from '@core/session/drafts';
import { Unanswered } from '@core/session/unanswered';

/** Nobody has to wait for a large form to be stored at each letter. */
const PAUSE = 500;

interface Found<T> {
  readonly content: T;
  /** The record from which the work began: a save compares with that, as others may have changed it since. */
  readonly begun: T;
}

interface Kept<T> extends Found<T> {
  /** It was on its way to the service. */
  readonly isSent: boolean;
}

interface Form<T> {
  /** Nothing until it has come. */
  readonly content: () => T | null;
  /** The same as it was opened. */
  readonly stored: () => T;
  /** Tells the record from others of its kind. */
  readonly of: () => string;
}

/**
 * Keeps what is written in a form until it is saved or given up: the phone may run out of memory, or the session end. Make
 * it in a field. `resume` finds it when the form is opened again, `drop` belongs after a save and where the user gives it
 * up, and `keep` before it is sent.
 */
export class FormDraft<T extends object> {
  readonly #alert = inject(AlertService);
  readonly #drafts: Drafts<Kept<T>>;
  readonly #unanswered = inject(Unanswered);
  #waiting?: ReturnType<typeof setTimeout>;
  #isKept = false;
  #sent?: T | null;

  /** `kind` is what the user reads: "workout plan". */
  constructor(
    private readonly kind: string,
    private readonly form: Form<T>,
  ) {
    this.#drafts = new Drafts(kind);
    effect((onCleanup) => {
      const isStored = form.content() === untracked(form.stored);
      if (isStored) return untracked(() => this.#keep());
      this.#waiting = setTimeout(() => this.#keep(), PAUSE);
      onCleanup(() => clearTimeout(this.#waiting));
    });
    // A phone may end the app once it is out of sight.
    fromEvent(document, 'visibilitychange')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.#keep());
  }

  /**
   * What was written the last time and never saved, if the user wants to go on from there. `name` is what they are asked about:
   * "this note".
   */
  async resume(name: string | ((content: T) => string)): Promise<Found<T> | null> {
    const kept = this.#drafts.find(this.form.of());
    if (!kept) return null;
    const { content, begun } = kept;
    // It was saved, though nobody was told.
    if (isEqual(content, this.form.stored())) {
      this.drop();
      return null;
    }
    const isSent = kept.isSent && this.#unanswered.has(this.kind);
    const about = typeof name === 'string' ? name : name(content);
    const answer = await this.#alert.ask(goOn(this.kind, about, isSent));
    if (answer === 'no') {
      this.drop();
      if (isSent) this.#unanswered.delete(this.kind);
    }
    this.#isKept = answer === 'yes';
    return this.#isKept ? { content, begun } : null;
  }

  /** It is about to be sent: who finds it again may have it twice. */
  keep(): void {
    this.#sent = this.form.content();
    this.#keep();
  }

  /** As it is now; what is stored is kept no longer. */
  #keep(): void {
    const [content, begun] = [this.form.content(), this.form.stored()];
    if (!content) return;
    if (!isEqual(content, begun)) {
      this.#isKept = true;
      this.#drafts.keep(this.form.of(), { content, begun, isSent: isEqual(content, this.#sent) });
    } else if (this.#isKept) this.drop();
  }

  drop(): void {
    clearTimeout(this.#waiting);
    this.#isKept = false;
    this.#drafts.drop(this.form.of());
  }
}

/** Whether to go on from a draft. `isSent`: it was on its way when the app was closed, and may be stored. */
export const goOn = (kind: string, name: string, isSent: boolean): Question => ({
  header: `Unsaved ${kind}`,
  message: isSent
    ? markup`The app was closed while ${name} was being saved. It may be there already: please look for it first. Do you want to go on from there all the same?`
    : markup`You have already worked on ${name}, but not saved it. Do you want to go on from there?`,
  needsAnswer: true,
});
