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
import { movedRecord } from '../moved-record';
import { type Assigned, type StepRecord, doneTables, toSavedRecord, withAllMarks } from './step-record';

/** Whose workout it is, and the record that is changed, if it isn't a new one. */
export interface RecordOf {
  readonly plan: Assigned;
  readonly items: readonly QzPlanItem[];
  /** Named only by the business. */
  readonly clientId?: string;
  readonly subjectId: string;
  readonly recordId: string;
  /** The day for which that one is recorded. */
  readonly recordedDay: string;
  /** It is known already that this is a workout of its own. */
  readonly isAnother: boolean;
}

/** What was sent last. Without an answer nobody knows whether it is stored. */
export interface Sent {
  readonly text: string;
  readonly date: string;
  readonly tables: RecordTables;
  readonly isStored: boolean;
  /** Known once somebody had to look for it. */
  readonly recordId: string;
  /** It was no change of the record that `recordId` names, but a workout of its own. */
  readonly isAnother: boolean;
  /** The client's plan that it completes, if that is another one by now. */
  readonly assignId?: string;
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
  readonly #moved = movedRecord();
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);
  /** The phone keeps it with what was entered. */
  readonly sent = signal<Sent | null>(null);

  async save(entered: StepRecord, of: RecordOf): Promise<boolean> {
    const record = withAllMarks(entered, of.items);
    const before = this.sent();
    const moved =
      before?.text === textOf(record, of) ? before : await this.#moved(of.recordedDay, record.date);
    if (!moved) return false;
    const isAnother = of.isAnother || moved.isAnother;
    const save = (recordId: string) =>
      this.#loader.during(() => this.#saveAll(record, { ...of, recordId }, isAnother));
    const saved = await save(of.recordId);
    if (typeof saved === 'boolean') return saved;
    return (await this.#alert.ask(MEANWHILE)) === 'yes' && (await save(saved.recorded_id)) === true;
  }

  async #saveAll(record: StepRecord, of: RecordOf, isAnother: boolean): Promise<boolean | Meanwhile> {
    const saved = await this.#saveRecord(record, of, isAnother);
    if (saved !== true) return saved;
    const assignId = this.sent()?.assignId ?? of.plan.assign_id ?? '';
    const marked = await this.#writes.runWrite({
      send: () => this.#workouts.setCompleteExData(assignId, record.completed),
      rule,
      ok: 'Workout results saved',
    });
    return Boolean(marked);
  }

  async #saveRecord(record: StepRecord, of: RecordOf, isAnother: boolean): Promise<boolean | Meanwhile> {
    const text = textOf(record, of);
    const before = this.sent();
    if (before?.isStored && before.text === text) return true;
    const isNew = isAnother || !of.recordId;
    const made = isNew && before ? await this.#find(before, of) : '';
    if (made === null) return false;
    const recordId = made || of.recordId;
    const tables = doneTables(record, of.items);
    this.sent.set({ text, date: record.date, tables, isStored: false, recordId, isAnother });
    const isOneMore = isAnother && recordId === of.recordId;
    const request = toSavedRecord(record, of.items, of.plan, of.clientId, recordId, isOneMore);
    const send = () => this.#workouts.saveRecordWorkout(request);
    const answer = await this.#writes.runWrite({ send, rule, isQuestion: isMeanwhile });
    if (!answer) return false;
    if (isMeanwhile(answer)) {
      this.sent.set(null);
      return answer;
    }
    const assignId = answer['assign_id'] ? String(answer['assign_id']) : undefined;
    this.sent.update((sent) => sent && { ...sent, isStored: true, assignId });
    return true;
  }

  /** The record that the last sending has made: "" for none, null when that can't be read, which the user has been told. */
  async #find(sent: Sent, { plan, items, subjectId, recordId }: RecordOf): Promise<string | null> {
    if (sent.recordId && !(sent.isAnother && sent.recordId === recordId)) return sent.recordId;
    const detail = this.#history.getClientWorkoutHistoryDetail(plan.id, subjectId, sent.date);
    try {
      const record = await lastValueFrom(detail);
      const sets = storedSetsOf(record);
      // One in which all was missed has no sets.
      const id = sets.at(0)?.record_id ?? record.id;
      return (saySame(recordedTables(items, sets), sent.tables) && id) || '';
    } catch (error) {
      // It says that there is none on that day.
      return error instanceof RefusedRead ? '' : null;
    }
  }
}

/** By this a record is known again. */
const textOf = (record: StepRecord, { items, plan, clientId, recordId }: RecordOf): string =>
  JSON.stringify(toSavedRecord(record, items, plan, clientId, recordId));
