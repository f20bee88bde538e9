import { DestroyRef, ElementRef, computed, effect, inject, linkedSignal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type Observable, fromEvent } from 'rxjs';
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
import { warnBeforeClosing } from './held-window';

/**
 * Wait this long between saving drafts, in milliseconds, as saving a large form after every letter would be
 * slow.
 */
const PAUSE = 500;

interface Kept<T> {
  readonly content: T;
  /** The record when editing began. Saving compares with it, as others may have changed the record since. */
  readonly begun: T;
}

interface Source<T> {
  readonly record: T;
  readonly recordId: string | undefined;
}

interface Form<T> {
  /** The record with everything that a save sends. Parts that load later don't overwrite the user's input. */
  readonly opened: () => T;
  /** Saves the form and leaves the page. Called if the user answers "yes" in `mayLeave`. */
  readonly save?: () => unknown;
  /** Identifies the record among others of its kind. Without it, no draft is stored, e.g. for passwords. */
  readonly recordId?: (opened: T) => string | undefined;
  /** Whether the form has loaded. Before that, drafts aren't offered, and only stored when saving. */
  readonly isReady?: () => boolean;
  /** The values that count as changes, if not all fields do. */
  readonly comparedValues?: (form: T) => unknown;
  /**
   * Adapts a draft to the latest record, e.g. if its questions have changed, where merging on save isn't
   * enough.
   */
  readonly fit?: (kept: Kept<T>, now: T) => T;
  /** Whether rows that are saved one by one have unsaved input. Only for forms without a draft. */
  readonly hasUnsavedRows?: () => boolean;
  /** Allows closing the form without a question, which discards the input. */
  readonly isDiscardable?: () => boolean;
  /** What the user calls it, if that isn't its `kind`. */
  readonly word?: () => string;
  /** The name in questions to the user. Defaults to "this expense", with the form's word. */
  readonly name?: (content: T) => string;
  /** Restores drafts without asking. */
  readonly isQuiet?: boolean;
  /** The form is a message: it is sent, not saved, and its drafts are restored without asking. */
  readonly isMessage?: boolean;
}

/**
 * Use this for every form. It warns before unsaved changes are lost, keeps them as a draft if the app closes,
 * and prevents sending something twice. A draft is offered when the form is opened again, until it is saved,
 * discarded or undone.
 *
 * Create it in a field initialiser, pass `mayLeave` to the frame, and pass the form to the write that saves
 * it: `form: this.edited`. `kind` is what the user calls it, such as "expense". Drafts are stored under it, so
 * if the user's word changes, set `word` and leave `kind`. Keep everything that a save sends in `form`, and
 * read from it in the page, as only `form` is restored from a draft.
 */
export class EditedForm<T extends object> implements SentForm {
  readonly #alert = inject(AlertService);
  readonly #amounts = inject(TypedAmounts);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #state = inject(StateService);
  readonly #unanswered = inject(Unanswered);
  readonly #drafts: Drafts<Kept<T>>;
  #timer?: ReturnType<typeof setTimeout>;
  #lastStoredAt = 0;
  #ownsDraft = false;
  #offeredKey?: string;
  #unlock?: () => void;

  /** The record as opened, or as it was when the restored draft was begun. */
  readonly opened = linkedSignal(() => this.options.opened());
  readonly form = linkedSignal<Source<T>, T>({
    source: () => ({ record: this.opened(), recordId: this.options.recordId?.(this.opened()) }),
    computation: ({ record, recordId }, before) =>
      // Input is only kept for the same record.
      !before || before.source.recordId !== recordId || before.value === before.source.record
        ? record
        : merge(before.source.record, before.value, record).mine,
  });
  readonly #isReady = computed(() => this.options.isReady?.() ?? true);
  readonly isChanged = computed(
    () => !this.#isSame(this.form(), this.opened()) || Boolean(this.options.hasUnsavedRows?.()),
  );

  constructor(
    private readonly kind: string,
    private readonly options: Form<T>,
  ) {
    this.#drafts = new Drafts(kind);
    if (!options.recordId) return;
    effect(() => this.#offerDraftOnce());
    effect(() => {
      if (this.form() === this.opened()) return;
      const pause = Math.max(0, this.#lastStoredAt + PAUSE - performance.now());
      this.#timer ??= setTimeout(() => this.storeDraft(), pause);
    });
    // Phones may close apps in the background, and drafts can't be stored after the session has ended.
    const lastChances: Observable<unknown>[] = [
      fromEvent(document, 'visibilitychange'),
      this.#state.sessionEnds,
    ];
    for (const lastChance of lastChances)
      lastChance.pipe(takeUntilDestroyed()).subscribe(() => {
        // Number fields only update their value when they lose focus, and some browsers haven't sent that
        // event yet.
        document.activeElement?.dispatchEvent(new FocusEvent('blur'));
        this.storeDraft();
      });
    inject(DestroyRef).onDestroy(() => {
      if (this.#timer) this.storeDraft();
      this.#unlock?.();
    });
  }

  /**
   * Identifies the form's draft and its unconfirmed request, so that they aren't mistaken for those of
   * another record.
   */
  get key(): string | undefined {
    const recordId = this.options.recordId?.(this.opened());
    return recordId === undefined ? undefined : `${this.kind}/${recordId}`;
  }

  get #word(): string {
    return this.options.word?.() ?? this.kind;
  }

  /** Whether the form was sent without getting a response, so that it may already have been saved. */
  isUnconfirmed(): boolean {
    return this.#ownsDraft && this.#unanswered.has(this.key ?? '');
  }

  /** Whether leaving the form would lose something. An invalid amount isn't in `form` yet, but would be lost too. */
  hasUnsavedInput(): boolean {
    return this.isUnconfirmed() || this.isChanged() || this.#amounts.hasInvalid(this.#element);
  }

  keep(): void {
    if (this.key === undefined) return;
    // The form may be saved before all of it has loaded. Don't offer this draft afterwards.
    this.#offeredKey = this.key;
    this.#ownsDraft = true;
    this.#unlock ??= lockForm(this.key);
    this.#drafts.keep(this.key, { content: this.form(), begun: this.opened() });
  }

  /** Starts over with a record, dropping the user's input. */
  begin(record: T): void {
    this.opened.set(record);
    this.form.set(record);
  }

  /**
   * Call this after a successful save. The saved values become the new original; a message starts again
   * empty.
   */
  end(): void {
    this.drop();
    this.begin(this.options.isMessage ? this.opened() : this.form());
  }

  /** Discards the draft. A draft that hasn't been offered yet is kept. */
  drop(): void {
    this.#clearTimer();
    if (this.#ownsDraft) this.#forget();
  }

  /** Stores the draft now instead of after a pause, or removes it if the user has undone all changes. */
  storeDraft(): void {
    this.#clearTimer();
    this.#lastStoredAt = performance.now();
    if (!this.#isReady()) return;
    if (this.isChanged()) {
      // Offer an earlier draft before the new input overwrites it.
      this.#offerDraftOnce();
      this.keep();
    } else if (!this.isUnconfirmed()) this.drop();
  }

  /** Asks before changes are lost. Returns false during a save, as it may still fail. */
  readonly mayLeave = async (): Promise<boolean> => {
    this.storeDraft();
    const isUnconfirmed = this.isUnconfirmed();
    if (!this.hasUnsavedInput()) return true;
    if (!isUnconfirmed && this.options.isDiscardable?.()) {
      this.drop();
      return true;
    }
    // Some forms are saved in several steps with a short pause in between.
    const { writes, isLoadingScreen } = this.#state.globalState;
    if (writes.isBusy || isLoadingScreen()) return false;
    const { isMessage = false } = this.options;
    const question = isMessage ? SEND_MESSAGE : SAVE_CHANGES;
    const answer = await warnBeforeClosing(() =>
      this.#alert.ask(isUnconfirmed ? unconfirmedQuestion(this.#word, isMessage) : question),
    );
    if (answer === 'no') this.drop();
    if (isUnconfirmed || answer !== 'yes') return answer !== 'closed';
    if (this.#amounts.areValid(this.#element)) {
      await this.options.save?.();
      // Wait until the errors are marked.
      setTimeout(() => scrollToFirstError(this.#element));
    }
    return false;
  };

  /**
   * Offers to save changes before another action that closes the form, such as a pause. `save` must not close it.
   * Returns false if the user closed the question, or if the save failed.
   */
  async offerToSave(save: () => Promise<boolean>): Promise<boolean> {
    if (!this.isChanged() || this.options.isDiscardable?.()) return true;
    const answer = await this.#alert.ask(SAVE_CHANGES);
    if (answer !== 'yes') return answer === 'no';
    return this.#amounts.areValid(this.#element) && save();
  }

  #isSame(a: T, b: T): boolean {
    const { comparedValues = (form: T) => form } = this.options;
    return a === b || isEqual(comparedValues(a), comparedValues(b));
  }

  #clearTimer(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  #forget(): void {
    this.#ownsDraft = false;
    this.#unlock?.();
    this.#unlock = undefined;
    this.#drafts.drop(this.key ?? '');
    this.#unanswered.delete(this.key ?? '');
  }

  /** Offers the draft of this record, once. */
  #offerDraftOnce(): void {
    const key = this.#isReady() ? this.key : undefined;
    if (key === this.#offeredKey || this.#element.closest('.ion-page-hidden')) return;
    this.#offeredKey = key;
    untracked(() => void this.#offerDraft());
  }

  async #offerDraft(): Promise<void> {
    this.#ownsDraft = false;
    const { name, isMessage, isQuiet = isMessage } = this.options;
    const draft = this.#drafts.find(this.#offeredKey ?? '');
    if (!draft) return;
    const [content, begun] = [draft.content, draft.begun].map((kept) => restoreClasses(this.opened(), kept));
    const isUnconfirmed = this.#unanswered.has(this.key ?? '');
    // The record already has everything in the draft.
    if (!isUnconfirmed && this.#isSame(content, this.opened())) return this.#forget();
    // Don't restore it if the form is still open in another window: nothing is lost there, and a message
    // could be sent from both.
    if ((isMessage || !isQuiet) && (await formLocks(this.#offeredKey ?? '')) > Number(Boolean(this.#unlock)))
      return;
    const shownName = name?.(content) ?? `this ${this.#word}`;
    const question = isUnconfirmed
      ? { ...unconfirmedDraft(shownName), needsAnswer: this.isChanged() }
      : unsavedDraft(this.#word, shownName);
    // A quiet draft must be restored at once, as `storeDraft` stores the form right after this.
    const answer = isQuiet ? 'yes' : await this.#alert.ask(question);
    if (answer === 'no') this.#forget();
    // The user has gone to check. The draft is offered again before new input overwrites it.
    if (answer === 'closed') this.#offeredKey = undefined;
    if (answer !== 'yes') return;
    this.#ownsDraft = true;
    const { fit } = this.options;
    const restored = fit ? fit({ content, begun }, this.opened()) : content;
    this.opened.set(begun);
    this.form.set(restored);
  }
}

/**
 * Drafts are stored as JSON. This restores the classes of their records, using `like` as a model. Lists are
 * left as they are.
 */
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

/** Asks whether to continue with a draft. */
const unsavedDraft = (word: string, name: string): Question => ({
  header: `Unsaved ${word}`,
  message: markup`You have unsaved changes to ${name}. Do you want to continue where you left off?`,
  needsAnswer: true,
});

/** The same for a draft that was sent without getting a response. */
const unconfirmedDraft = (name: string): Question => ({
  header: markup`${name} may already have been saved`.replace(/^./, (first) => first.toUpperCase()),
  message: 'Continue where you left off?',
});

const unconfirmedQuestion = (word: string, isMessage: boolean): Question => ({
  header: `This ${word} may already have been ${isMessage ? 'sent' : 'saved'}`,
  message: "We couldn't confirm it. Do you want to keep what you've entered until you've checked?",
  yes: 'Keep it',
  no: 'Discard it',
});
