import { inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { RefusedRead } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import type { QzPlanItem } from '../../qz-plan';
import { WorkoutHistoryService } from '../../workout-history.service';
import { WorkoutService } from '../../workout.service';
import { type RecordTables, recordedTables, saySame, storedSetsOf } from '../record-format';
import { MEANWHILE, type Meanwhile, isMeanwhile } from '../recorded-meanwhile';
import { type Assigned, type StepRecord, toSavedRecord } from './step-record';

/** Whose workout it is, and the record that is changed, if it isn't a new one. */
export interface RecordOf {
  readonly plan: Assigned;
  readonly items: readonly QzPlanItem[];
  /** Named only by the business. */
  readonly clientId?: string;
  readonly subjectId: string;
  readonly recordId: string;
}

/** What was sent last. Without an answer nobody knows whether it is stored. */
export interface Sent {
  readonly text: string;
  readonly date: string;
  readonly tables: RecordTables;
  readonly isStored: boolean;
  /** Known once somebody had to look for it. */
  readonly recordId: string;
}

/** Whatever the service answers without an error. */
const rule = () => true;

/**
 * Stores a workout, and then what became of each exercise. However often the connection breaks in between, there is one record
 * in the end: before another one is sent, the service is asked whether it has the last.
 */
export class RecordSaver {
  readonly #alert = inject(AlertService);
  readonly #history = inject(WorkoutHistoryService);
  readonly #loader = inject(LoaderService);
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);
  /** The phone keeps it with what was entered. */
  readonly sent = signal<Sent | null>(null);

  async save(record: StepRecord, of: RecordOf): Promise<boolean> {
    const save = (recordId: string) => this.#loader.during(() => this.#saveAll(record, { ...of, recordId }));
    const saved = await save(of.recordId);
    if (typeof saved === 'boolean') return saved;
    return (await this.#alert.ask(MEANWHILE)) === 'yes' && (await save(saved.recorded_id)) === true;
  }

  async #saveAll(record: StepRecord, of: RecordOf): Promise<boolean | Meanwhile> {
    const saved = await this.#saveRecord(record, of);
    if (saved !== true) return saved;
    const marked = await this.#writes.runWrite({
      send: () => this.#workouts.setCompleteExData(of.plan.assign_id ?? '', record.completed),
      rule,
      ok: 'Workout results saved',
    });
    return Boolean(marked);
  }

  async #saveRecord(record: StepRecord, of: RecordOf): Promise<boolean | Meanwhile> {
    const textOf = (id: string) => toSavedRecord(record, of.items, of.plan, of.clientId, id);
    const text = JSON.stringify(textOf(of.recordId));
    const before = this.sent();
    if (before?.isStored && before.text === text) return true;
    const recordId = of.recordId || (before ? await this.#find(before, of) : '');
    if (recordId === null) return false;
    this.sent.set({ text, date: record.date, tables: record.tables, isStored: false, recordId });
    const send = () => this.#workouts.saveRecordWorkout(textOf(recordId));
    const answer = await this.#writes.runWrite({ send, rule, isQuestion: isMeanwhile });
    if (!answer) return false;
    if (isMeanwhile(answer)) {
      this.sent.set(null);
      return answer;
    }
    this.sent.update((sent) => sent && { ...sent, isStored: true });
    return true;
  }

  /** The record that the last sending has made: "" for none, null when that can't be read, which the user has been told. */
  async #find(sent: Sent, { plan, items, subjectId }: RecordOf): Promise<string | null> {
    if (sent.recordId) return sent.recordId;
    const detail = this.#history.getClientWorkoutHistoryDetail(plan.id, subjectId, sent.date);
    try {
      const sets = storedSetsOf(await lastValueFrom(detail));
      return (saySame(recordedTables(items, sets), sent.tables) && sets.at(0)?.record_id) || '';
    } catch (error) {
      // It says that there is none on that day.
      return error instanceof RefusedRead ? '' : null;
    }
  }
}
