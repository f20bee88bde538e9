import { inject, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { newKey } from '@core/records/new-key';
import { ANOTHER, recordMeant } from './moved-record';
import { MEANWHILE, isMeanwhile } from './recorded-meanwhile';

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
  /** `told` belongs into the request. */
  readonly send: (recordId: string, told: object) => Observable<Reply>;
}

/** Stores a workout, or changes its record, after asking what only the user knows. */
export class RecordSaver {
  readonly #alert = inject(AlertService);
  readonly #meant = recordMeant();
  readonly #writes = inject(WriteService);
  readonly how = signal<Storing>({ key: newKey(), recordId: '', isAnother: false });

  begin(recordId: string, isAnother = false): void {
    this.how.update((how) => ({ ...how, recordId, isAnother }));
  }

  async save(sending: Sending): Promise<boolean> {
    const { day, recordedDay, send } = sending;
    const { key, recordId, isAnother, moved } = this.how();
    if (recordId && !isAnother && moved?.day !== day) {
      const meant = await this.#meant.ofMoved(recordedDay, day);
      if (!meant) return false;
      this.how.update((how) => ({ ...how, moved: { day, ...meant } }));
    }
    const isNew = isAnother || Boolean(this.how().moved?.isAnother);
    const told = { ...((isNew || !recordId) && { record_key: key }), ...(isNew && ANOTHER) };
    const saved = await this.#writes.runWrite({
      send: () => send(recordId, told),
      // Whatever the service answers without an error.
      rule: () => true,
      ok: 'Workout results saved',
      isQuestion: isMeanwhile,
    });
    if (!saved || !isMeanwhile(saved)) return Boolean(saved);
    if ((await this.#alert.ask(MEANWHILE)) !== 'yes') return false;
    this.how.update((how) => ({ ...how, recordId: saved.recorded_id, moved: { day, isAnother: false } }));
    return this.save(sending);
  }
}
