import { inject } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { newKey } from '@core/records/new-key';
import { Drafts } from '@core/session/drafts';
import type { AssignedPlan } from '../assigned-plan';
import { RecordSaver, type SaveRequest, type SaveOptions } from './record-saver';
import { NOT_SAVED, unsavedWorkout } from './unsaved-workout';

interface Opened {
  readonly plan: AssignedPlan & { readonly record_key?: string | null };
  readonly subjectId: string;
  readonly recordId: string;
  readonly isAnother: boolean;
}

interface Draft<T> {
  readonly entered: T;
  /** Drafts on phones already use this name, so it can't change. */
  readonly how: SaveOptions;
}

/**
 * Keeps a workout that isn't saved yet, or whose confirmation got lost, so that the user can continue later
 * without creating a second record. Create it in a field of a component.
 */
export class WorkoutDraft<T extends object> {
  readonly #alert = inject(AlertService);
  readonly #dates = inject(DateTimePipe);
  readonly #drafts: Drafts<Draft<T>>;
  readonly #toast = inject(ToastService);
  readonly #saver = new RecordSaver();
  /** How to save the workout. Part of the draft. */
  readonly options = this.#saver.options.asReadonly();
  #name = '';
  #isKept = false;

  constructor(
    kind: string,
    private readonly dayOf: (entered: T) => string,
  ) {
    this.#drafts = new Drafts(kind);
  }

  /** Call this first. Returns the draft if the user wants to continue with it. */
  async resume({ plan, subjectId, recordId, isAnother }: Opened): Promise<T | null> {
    const repeated = `again/${subjectId}/${plan.id}`;
    this.#name = isAnother ? repeated : (plan.assign_id ?? '');
    this.#saver.start(recordId, plan.record_key ?? '', isAnother);
    // A repeated workout may have been saved although the response was lost. Its draft then belongs to the
    // plan on which it was saved. If it was sent again with changes, a "#" follows the key.
    const [savedKey] = plan.record_key?.split('#') ?? [];
    const isRepeated = savedKey && this.#drafts.find(repeated)?.how.key === savedKey;
    const name = isRepeated ? repeated : this.#name;
    const draft = this.#drafts.find(name);
    if (!draft) return null;
    const answer = await this.#alert.ask(
      unsavedWorkout(plan.name, this.#dates.transform(this.dayOf(draft.entered))),
    );
    if (answer === 'no') this.#drafts.drop(name);
    if (answer !== 'yes') return null;
    this.#name = name;
    // The record may have been deleted since.
    this.#saver.options.set({ ...draft.how, recordId: recordId && draft.how.recordId });
    this.#isKept = true;
    return draft.entered;
  }

  keep(entered: T): void {
    this.#renewKeyIfSaved();
    this.#drafts.keep(this.#name, { entered, how: this.#saver.options() });
    this.#isKept = true;
  }

  /** Call this if the workout is as it was opened. A draft that wasn't offered here is kept. */
  undo(): void {
    if (this.#isKept) this.drop();
  }

  /** Saves the workout, and deletes the draft if that succeeds. */
  async save(request: SaveRequest): Promise<boolean> {
    this.#renewKeyIfSaved();
    const isSaved = await this.#saver.save(request);
    if (isSaved) this.drop();
    return isSaved;
  }

  /** Call this when the user leaves without saving, as they may think that the workout is saved. */
  warnUnsaved(): void {
    if (this.#isKept) this.#toast.danger(NOT_SAVED);
  }

  drop(): void {
    this.#drafts.drop(this.#name);
    this.#isKept = false;
  }

  /**
   * If another window has saved this draft, use a new key, so that its record isn't replaced without asking.
   */
  #renewKeyIfSaved(): void {
    if (this.#isKept && !this.#drafts.find(this.#name))
      this.#saver.options.update((options) => ({ ...options, key: newKey() }));
  }
}
