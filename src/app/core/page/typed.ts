import { DestroyRef, ElementRef, computed, effect, inject, linkedSignal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import type { SentForm } from '@core/data/write.service';
import { AlertService, type Question } from '@core/feedback/alert.service';
import { SAVE_CHANGES, SEND_MESSAGE } from '@core/feedback/save-changes';
import { markup } from '@core/records/markup';
import { isEqual } from '@core/records/objects';
import { Drafts } from '@core/session/drafts';
import { Unanswered } from '@core/session/unanswered';
import { StateService } from '@core/state/state.service';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { showFirstFault } from '@core/ui/field/field-errors';
import { formLocks, lockForm } from './form-locks';
import { inHeldWindow } from './held-window';

/** Nobody has to wait for a large form to be stored at each letter. */
const PAUSE = 500;

interface Kept<T> {
  readonly content: T;
  /** From what the work began: a save compares with that, as others may have changed the record since. */
  readonly begun: T;
}

interface Form<T> {
  readonly opened: () => T;
  /** Leaves by itself once all is stored. For `mayLeave`. */
  readonly save?: () => unknown;
  /** Tells the record from others of its kind. Without it the phone keeps nothing, as of passwords. */
  readonly of?: () => string | undefined;
  /** Whether all has been loaded, and may be changed: before that nothing is offered or kept. */
  readonly isThere?: () => boolean;
  /** What counts as a change, where that isn't each field. */
  readonly counted?: (form: T) => unknown;
  /** Something would be lost besides, which the phone can't keep, such as a photo. */
  readonly hasMore?: () => boolean;
  /** Where the form is held elsewhere: what it holds, and how that is there again. */
  readonly now?: () => T;
  readonly resume?: (kept: Kept<T>) => void;
  /** It may be left without a question: to close it is to give it up. */
  readonly isLeftFreely?: () => boolean;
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
  readonly form = linkedSignal(() => this.opened());
  readonly #now = computed(() => this.options.now?.() ?? this.form());
  readonly #isThere = computed(() => this.options.isThere?.() ?? true);
  readonly isChanged = computed(
    () => Boolean(this.options.hasMore?.()) || !this.#isSame(this.#now(), this.opened()),
  );

  constructor(
    private readonly kind: string,
    private readonly options: Form<T>,
  ) {
    this.#drafts = new Drafts(kind);
    if (!options.of) return;
    effect(() => this.#begin());
    effect(() => {
      if (this.#now() === this.opened()) return;
      const pause = Math.max(0, this.#followed + PAUSE - performance.now());
      this.#waiting ??= setTimeout(() => this.#follow(), pause);
    });
    // A phone may end the app once it is out of sight.
    fromEvent(document, 'visibilitychange')
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        // Numbers go out as their field is left, which not every browser tells it by then.
        document.activeElement?.dispatchEvent(new FocusEvent('blur'));
        this.#follow();
      });
    inject(DestroyRef).onDestroy(() => {
      if (this.#waiting) this.#follow();
      this.#unlock?.();
    });
  }

  /** By which an answer that never came is known: the next form of its kind may be about something else. */
  get key(): string | undefined {
    const of = this.options.of?.();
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
    this.#drafts.keep(this.key, { content: this.#now(), begun: this.opened() });
  }

  /** It is stored as it is now. After a message the next one begins. */
  end(): void {
    this.drop();
    if (this.options.isMessage) this.form.set(this.opened());
    else this.opened.set(this.#now());
  }

  /** The user has given it up. What was never offered isn't theirs to give up. */
  drop(): void {
    this.#stopWaiting();
    if (this.#isKept) this.#forget();
  }

  /** Asks when something would be lost; while it is on its way the user stays, as it may be refused. */
  readonly mayLeave = async (): Promise<boolean> => {
    this.#follow();
    const isOpen = this.isOpen();
    if (!isOpen && !this.isChanged()) return true;
    if (!isOpen && this.options.isLeftFreely?.()) {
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
      setTimeout(() => showFirstFault(this.#element));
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

  /** Keeps it as it is now. What the user has undone is kept no longer. */
  #follow(): void {
    this.#stopWaiting();
    this.#followed = performance.now();
    if (!this.#isThere()) return;
    // Who has typed while the rest was loading isn't offered that, nor loses an earlier draft to it.
    this.#begin();
    if (this.isChanged()) this.keep();
    else if (!this.isOpen()) this.drop();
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
    const { name, isMessage, isQuiet = isMessage, resume } = this.options;
    const draft = this.#drafts.find(this.#offered ?? '');
    if (!draft) return;
    const kept = { content: this.#revive(draft.content), begun: this.#revive(draft.begun) };
    const isOpen = this.#unanswered.has(this.key ?? '');
    // It was saved, though nobody was told.
    if (!isOpen && this.#isSame(kept.content, this.opened())) return this.#forget();
    // Who has it before them in another window has lost nothing, and would send a message from both.
    if ((isMessage || !isQuiet) && (await formLocks(this.#offered ?? '')) > Number(Boolean(this.#unlock)))
      return;
    const question = goOn(this.kind, name?.(kept.content) ?? `this ${this.kind}`, isOpen);
    const answer = isQuiet ? 'yes' : await this.#alert.ask(question);
    if (answer === 'no') this.#forget();
    if (answer !== 'yes') return;
    this.#isKept = true;
    this.opened.set(kept.begun);
    if (resume) resume(kept);
    else this.form.set(kept.content);
  }

  #revive(kept: T): T {
    const Record = this.opened().constructor as new (data: T) => T;
    return (Record as unknown) === Object ? kept : new Record(kept);
  }
}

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
