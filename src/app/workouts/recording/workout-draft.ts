import { inject } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { newKey } from '@core/records/new-key';
import { Drafts } from '@core/session/drafts';
import type { AssignedPlan } from '../assigned-plan';
import { RecordSaver, type Sending, type Storing } from './record-saver';
import { unsavedWorkout } from './unsaved-workout';

interface Opened {
  readonly plan: AssignedPlan & { readonly record_key?: string | null };
  readonly subjectId: string;
  readonly recordId: string;
  readonly isAnother: boolean;
}

interface Draft<T> {
  readonly entered: T;
  readonly how: Storing;
}

/**
 * What was entered of a workout and not saved, or was but nobody was told: whoever opens it again goes on from there, and there is
 * one record in the end. Make it in a field.
 */
export class WorkoutDraft<T extends object> {
  readonly #alert = inject(AlertService);
  readonly #drafts: Drafts<Draft<T>>;
  readonly #toast = inject(ToastService);
  readonly #saver = new RecordSaver();
  /** How it is to be stored: kept with what was entered. */
  readonly how = this.#saver.how.asReadonly();
  #name = '';
  #isKept = false;

  constructor(kind: string) {
    this.#drafts = new Drafts(kind);
  }

  /** Call it first. */
  async resume({ plan, subjectId, recordId, isAnother }: Opened): Promise<T | null> {
    const own = plan.assign_id ?? '';
    const repeated = `again/${subjectId}/${plan.id}`;
    this.#name = isAnother ? repeated : own;
    this.#saver.begin(recordId, isAnother);
    // Done once more, a workout may be stored as the plan of another day by now.
    const isRepeated = plan.record_key && this.#drafts.find(repeated)?.how.key === plan.record_key;
    if (isRepeated) this.#name = repeated;
    const draft = this.#drafts.find(this.#name);
    if (!draft) return null;
    const answer = await this.#alert.ask(unsavedWorkout(plan.name));
    if (answer === 'yes') {
      // The record may have been removed since.
      this.#saver.how.set({ ...draft.how, recordId: recordId && draft.how.recordId });
      this.#isKept = true;
      return draft.entered;
    }
    if (answer === 'no') this.drop();
    this.#name = isAnother ? repeated : own;
    return null;
  }

  keep(entered: T): void {
    this.#lookForOthers();
    this.#drafts.keep(this.#name, { entered, how: this.#saver.how() });
    this.#isKept = true;
  }

  /** Stores the workout. What was kept of it is dropped once that is done. */
  async save(sending: Sending): Promise<boolean> {
    this.#lookForOthers();
    const isSaved = await this.#saver.save(sending);
    if (isSaved) this.drop();
    return isSaved;
  }

  /** For who leaves by themselves, and may take the workout for saved. */
  tellKept(): void {
    if (this.#isKept) this.#toast.danger('Not saved yet. This phone keeps what you entered for a day.');
  }

  drop(): void {
    this.#drafts.drop(this.#name);
    this.#isKept = false;
  }

  /** Another window of the same user went on from here, and has saved it: that one isn't replaced without a question. */
  #lookForOthers(): void {
    if (this.#isKept && !this.#drafts.find(this.#name))
      this.#saver.how.update((how) => ({ ...how, key: newKey() }));
  }
}
