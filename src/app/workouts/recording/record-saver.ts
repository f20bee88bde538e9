import { inject, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { newKey } from '@core/records/new-key';
import { ANOTHER, recordMeant } from './moved-record';
import { MEANWHILE } from './recorded-meanwhile';

/** How a workout is to be stored. The phone keeps it with what was entered. */
export interface Storing {
  /** The service knows a new record by it: there is one, however often it is sent. */
  readonly key: string;
  /** The record that is changed, if it isn't a new one. */
  readonly recordId: string;
  /** That one is to stay, as the workout is done once more. */
  readonly isAnother: boolean;
  /** What the user has said of another date than the record's. */
  readonly moved?: { readonly day: string; readonly isAnother: boolean };
}

export interface Sending {
  readonly day: string;
  /** The one for which the record is stored that is changed. */
  readonly recordedDay: string;
  /** `fields` go into the request. */
  readonly send: (recordId: string, fields: object) => Observable<Reply>;
}

/** Stores a workout, or changes its record, after asking what only the user knows. */
export class RecordSaver {
  readonly #meant = recordMeant();
  readonly #writes = inject(WriteService);
  readonly how = signal<Storing>({ key: newKey(), recordId: '', isAnother: false });

  begin(recordId: string, isAnother = false): void {
    this.how.update((how) => ({ ...how, recordId, isAnother }));
  }

  async save({ day, recordedDay, send }: Sending): Promise<boolean> {
    const { recordId, isAnother, moved } = this.how();
    if (recordId && !isAnother && moved?.day !== day) {
      const meant = await this.#meant.ofMoved(recordedDay, day);
      if (!meant) return false;
      this.how.update((how) => ({ ...how, moved: { day, ...meant } }));
    }
    const saved = await this.#writes.runWrite({
      send: ({ recorded_id }) => {
        if (recorded_id) this.#replace(String(recorded_id), day);
        return send(this.how().recordId, toRecordFields(this.how()));
      },
      // Whatever the service answers without an error.
      rule: () => true,
      ok: 'Workout results saved',
      questionIn: ({ recorded_id }) => (recorded_id ? { ...MEANWHILE, yesFields: { recorded_id } } : null),
    });
    return Boolean(saved);
  }

  #replace(recordId: string, day: string): void {
    this.how.update((how) => ({ ...how, recordId, moved: { day, isAnother: false } }));
  }
}

function toRecordFields({ key, recordId, isAnother, moved }: Storing): object {
  const isNew = isAnother || Boolean(moved?.isAnother);
  return { ...((isNew || !recordId) && { record_key: key }), ...(isNew && ANOTHER) };
}
