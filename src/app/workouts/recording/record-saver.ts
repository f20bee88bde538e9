import { inject, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { newKey } from '@core/records/new-key';
import { ANOTHER, recordQuestions, recordedToast } from './moved-record';
import { ALREADY_RECORDED } from './already-recorded';

/** How to save a workout. Stored on the phone together with the draft. */
export interface SaveOptions {
  /** Identifies what is saved, so that the service stores it only once even if it is sent again. */
  readonly key: string;
  /** The key of the record when it was opened, as somebody else may be changing it too. */
  readonly openedKey?: string;
  /** The record to change, or "" for a new one. */
  readonly recordId: string;
  /** Keeps that record and adds another workout. */
  readonly isAnother: boolean;
  /** The user's answer about a date that differs from the record's. */
  readonly moved?: { readonly day: string; readonly isAnother: boolean };
}

export interface SaveRequest {
  readonly day: string;
  /** The date of the record being changed, or "". */
  readonly recordedDay: string;
  /** `fields` go into the request. */
  readonly send: (recordId: string, fields: object) => Observable<Reply>;
}

/** Saves a new or changed record, after asking about conflicts. */
export class RecordSaver {
  readonly #questions = recordQuestions();
  readonly #showRecorded = recordedToast();
  readonly #writes = inject(WriteService);
  readonly options = signal<SaveOptions>({ key: newKey(), recordId: '', isAnother: false });

  start(recordId: string, openedKey = '', isAnother = false): void {
    this.options.update((options) => ({ ...options, recordId, openedKey, isAnother }));
  }

  async save({ day, recordedDay, send }: SaveRequest): Promise<boolean> {
    const { recordId, isAnother, moved } = this.options();
    if (recordId && !isAnother && moved?.day !== day) {
      const answer = await this.#questions.beforeMoving(recordedDay, day);
      if (!answer) return false;
      this.options.update((options) => ({ ...options, moved: { day, ...answer } }));
    }
    const saved = await this.#writes.runWrite({
      send: ({ recorded_id }) => {
        if (recorded_id) this.#replace(String(recorded_id), day);
        return send(this.options().recordId, toRecordFields(this.options()));
      },
      // Any response without an error counts as success.
      rule: () => true,
      questionIn: ({ recorded_id }) =>
        recorded_id ? { ...ALREADY_RECORDED, yesFields: { recorded_id } } : null,
    });
    if (saved) this.#showRecorded('Workout results saved', saved);
    return Boolean(saved);
  }

  #replace(recordId: string, day: string): void {
    const moved = { day, isAnother: false };
    this.options.update((options) => ({ ...options, recordId, openedKey: undefined, moved }));
  }
}

function toRecordFields({ key, openedKey, recordId, isAnother, moved }: SaveOptions): object {
  const isNew = isAnother || Boolean(moved?.isAnother);
  return { record_key: key, ...(isNew ? ANOTHER : recordId && { opened_key: openedKey }) };
}
