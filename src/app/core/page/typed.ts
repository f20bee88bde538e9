import { DestroyRef, ElementRef, computed, effect, inject, linkedSignal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import type { SentForm } from '@core/data/write.service';
import { AlertService, type Question } from '@core/feedback/alert.service';
import { SAVE_CHANGES, SEND_MESSAGE } from '@core/feedback/save-changes';
import { markup } from '@core/records/markup';
import { merge } from '@core/records/merge';
import { isEqual } from '@core/records/objects';
import { Drafts } from '@core/session/drafts';
import { Unanswered } from '@core/session/unanswered';
import { StateService } from '@core/state/state.service';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { scrollToFirstError } from '@core/ui/field/field-errors';
import { formLocks, lockForm } from './form-locks';
import { inHeldWindow } from './held-window';

/** Nobody has to wait for a large form to be stored at each letter. */
const PAUSE = 500;

interface Kept<T> {
  readonly content: T;
  /** From what the work began: a save compares with that, as others may have changed the record since. */
  readonly begun: T;
}

interface Source<T> {
  readonly record: T;
  readonly of: string | undefined;
}

interface Form<T> {
  /** The record with everything that a save sends. Parts that load later don't overwrite the user's input. */
  readonly opened: () => T;
  /** Leaves by itself once all is stored. For `mayLeave`. */
  readonly save?: () => unknown;
  /** Tells the record from others of its kind. Without it the phone keeps nothing, as of passwords. */
  readonly of?: (opened: T) => string | undefined;
  /** Whether all has been loaded, and may be changed: before that nothing is offered or kept. */
  readonly isThere?: () => boolean;
  /** What counts as a change, where that isn't each field. */
  readonly counted?: (form: T) => unknown;
  /** Adapts a draft to the latest record, e.g. to other questions, where the merge at the save couldn't. */
  readonly fit?: (kept: Kept<T>, now: T) => T;
  /** Whether rows that are saved one by one have unsaved input. Only for forms without a draft. */
  readonly hasUnsavedRows?: () => boolean;
  /** It may be left without a question: to close it is to give it up. */
  readonly isDiscardable?: () => boolean;
  /** What the user is asked about; "this expense" unless told otherwise. */
  readonly name?: (content: T) => string;
  /** A draft simply stands there again, without a question. */
  readonly isQuiet?: boolean;
  /** It is sent, not saved, and a draft of it is quiet. */
  readonly isMessage?: boolean;
}

/**
 * A form, so that nothing typed there is lost and nothing is sent twice. What was typed is kept on the phone until a save was
 * answered, the user has given it up, or has undone it; the next opening offers it. Make it in a field, give `mayLeave` to the
 * frame, and name it in the write that stores it: `form: this.typed`. `kind` is what the user reads: "expense".
 *
 * Keep everything that a save sends in `form`, and read from it in the page. Only `form` is restored from a draft.
 */
export class Typed<T extends object> implements SentForm {
  readonly #alert = inject(AlertService);
  readonly #amounts = inject(TypedAmounts);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #state = inject(StateService);
  readonly #unanswered = inject(Unanswered);
  readonly #drafts: Drafts<Kept<T>>;
  #waiting?: ReturnType<typeof setTimeout>;
  #followed = 0;
  #isKept = false;
  #offered?: string;
  #unlock?: () => void;

  /** As it was opened, or as the work on its draft began. */
  readonly opened = linkedSignal(() => this.options.opened());
  readonly form = linkedSignal<Source<T>, T>({
    source: () => ({ record: this.opened(), of: this.options.of?.(this.opened()) }),
    computation: ({ record, of }, before) =>
      // Input is only kept for the same record.
      !before || before.source.of !== of || before.value === before.source.record
        ? record
        : merge(before.source.record, before.value, record).mine,
  });
  readonly #isThere = computed(() => this.options.isThere?.() ?? true);
  readonly isChanged = computed(
    () => !this.#isSame(this.form(), this.opened()) || Boolean(this.options.hasUnsavedRows?.()),
  );

  constructor(
    private readonly kind: string,
    private readonly options: Form<T>,
  ) {
    this.#drafts = new Drafts(kind);
    if (!options.of) return;
    effect(() => this.#begin());
    effect(() => {
      if (this.form() === this.opened()) return;
      const pause = Math.max(0, this.#followed + PAUSE - performance.now());
      this.#waiting ??= setTimeout(() => this.storeDraft(), pause);
    });
    // A phone may end the app once it is out of sight.
    fromEvent(document, 'visibilitychange')
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        // Numbers go out as their field is left, which not every browser tells it by then.
        document.activeElement?.dispatchEvent(new FocusEvent('blur'));
        this.storeDraft();
      });
    inject(DestroyRef).onDestroy(() => {
      if (this.#waiting) this.storeDraft();
      this.#unlock?.();
    });
  }

  /** By which an answer that never came is known: the next form of its kind may be about something else. */
  get key(): string | undefined {
    const of = this.options.of?.(this.opened());
    return of === undefined ? undefined : `${this.kind}/${of}`;
  }

  /** It was sent and never answered: what it adds may be there. */
  isOpen(): boolean {
    return this.#isKept && this.#unanswered.has(this.key ?? '');
  }

  keep(): void {
    if (this.key === undefined) return;
    this.#isKept = true;
    this.#unlock ??= lockForm(this.key);
    this.#drafts.keep(this.key, { content: this.form(), begun: this.opened() });
  }

  /** Starts over with a record, dropping the user's input. */
  begin(record: T): void {
    this.opened.set(record);
    this.form.set(record);
  }

  /** It is stored as it is now. After a message the next one begins. */
  end(): void {
    this.drop();
    this.begin(this.options.isMessage ? this.opened() : this.form());
  }

  /** The user has given it up. What was never offered isn't theirs to give up. */
  drop(): void {
    this.#stopWaiting();
    if (this.#isKept) this.#forget();
  }

  /** Stores the draft now instead of after a pause, or removes it if the user has undone all changes. */
  storeDraft(): void {
    this.#stopWaiting();
    this.#followed = performance.now();
    if (!this.#isThere()) return;
    // Offer an earlier draft before it is overwritten by what was typed while the form was loading.
    this.#begin();
    if (this.isChanged()) this.keep();
    else if (!this.isOpen()) this.drop();
  }

  /** Asks when something would be lost; while it is on its way the user stays, as it may be refused. */
  readonly mayLeave = async (): Promise<boolean> => {
    this.storeDraft();
    const isOpen = this.isOpen();
    if (!isOpen && !this.isChanged()) return true;
    if (!isOpen && this.options.isDiscardable?.()) {
      this.drop();
      return true;
    }
    // Some forms are stored in several steps, with a moment between them.
    const { writes, isLoadingScreen } = this.#state.globalState;
    if (writes.isBusy || isLoadingScreen()) return false;
    const { isMessage = false } = this.options;
    const question = isMessage ? SEND_MESSAGE : SAVE_CHANGES;
    const answer = await inHeldWindow(() =>
      this.#alert.ask(isOpen ? mayBeThere(this.kind, isMessage) : question),
    );
    if (answer === 'no') this.drop();
    if (isOpen || answer !== 'yes') return answer !== 'closed';
    if (this.#amounts.areTaken(this.#element)) {
      await this.options.save?.();
      // It is marked by then.
      setTimeout(() => scrollToFirstError(this.#element));
    }
    return false;
  };

  #isSame(one: T, other: T): boolean {
    const { counted = (form: T) => form } = this.options;
    return one === other || isEqual(counted(one), counted(other));
  }

  #stopWaiting(): void {
    clearTimeout(this.#waiting);
    this.#waiting = undefined;
  }

  #forget(): void {
    this.#isKept = false;
    this.#unlock?.();
    this.#unlock = undefined;
    this.#drafts.drop(this.key ?? '');
    this.#unanswered.delete(this.key ?? '');
  }

  /** Offers what was kept of this record, once. */
  #begin(): void {
    const key = this.#isThere() ? this.key : undefined;
    if (key === this.#offered || this.#element.closest('.ion-page-hidden')) return;
    this.#offered = key;
    untracked(() => void this.#offer());
  }

  async #offer(): Promise<void> {
    this.#isKept = false;
    const { name, isMessage, isQuiet = isMessage } = this.options;
    const draft = this.#drafts.find(this.#offered ?? '');
    if (!draft) return;
    const [content, begun] = [draft.content, draft.begun].map((kept) => restoreClasses(this.opened(), kept));
    const isOpen = this.#unanswered.has(this.key ?? '');
    // It was saved, though nobody was told.
    if (!isOpen && this.#isSame(content, this.opened())) return this.#forget();
    // Who has it before them in another window has lost nothing, and would send a message from both.
    if ((isMessage || !isQuiet) && (await formLocks(this.#offered ?? '')) > Number(Boolean(this.#unlock)))
      return;
    const question = goOn(this.kind, name?.(content) ?? `this ${this.kind}`, isOpen);
    const answer = isQuiet ? 'yes' : await this.#alert.ask(question);
    if (answer === 'no') this.#forget();
    if (answer !== 'yes') return;
    this.#isKept = true;
    const { fit } = this.options;
    const restored = fit ? fit({ content, begun }, this.opened()) : content;
    this.opened.set(begun);
    this.form.set(restored);
  }
}

/** Drafts are stored as JSON: gives the records in one the classes that they have in `like`. Lists are left as they are. */
function restoreClasses<T>(like: T, kept: T): T {
  if (!isRecord(like) || !isRecord(kept)) return kept;
  const Record = like.constructor as new (data: object) => T & object;
  if ((Record as unknown) !== Object) return new Record(kept);
  const entries = Object.entries(kept).map(([name, value]) => [
    name,
    restoreClasses(like[name as keyof T], value),
  ]);
  return Object.fromEntries(entries) as T;
}

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Whether to go on from a draft. */
const goOn = (kind: string, name: string, mayBeThere: boolean): Question => ({
  header: `Unsaved ${kind}`,
  message: mayBeThere
    ? markup`Nobody has confirmed that ${name} was saved. It may be there already: please look for it first. Do you want to go on from there all the same?`
    : markup`You have already worked on ${name}, but not saved it. Do you want to go on from there?`,
  needsAnswer: true,
});

const mayBeThere = (kind: string, isMessage: boolean): Question => ({
  header: `This ${kind} may have been ${isMessage ? 'sent' : 'saved'}`,
  message: 'There was no answer. Keep what you have entered until you have checked?',
  yes: 'Keep it',
  no: 'Give it up',
});
