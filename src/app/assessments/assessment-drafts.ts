import { Injectable, inject } from '@angular/core';
import { now } from '@core/records/clock';
import { StorageService } from '@core/session/storage.service';
import { AssessmentModel } from './assessment.model';

const KEY = 'korvanta_assessment_drafts';
const KEPT_FOR = 24 * 60 * 60 * 1000;
const MOST = 5;

interface Draft {
  readonly client: string;
  /** The assessment that is changed; "" for a new one. */
  readonly id: string;
  readonly time: number;
  readonly record: object;
}

/**
 * What has been measured but not saved, so that it outlives a phone that locks, rings or runs out of memory. It is gone after a
 * day, and with the session.
 */
@Injectable({ providedIn: 'root' })
export class AssessmentDrafts {
  readonly #storage = inject(StorageService);

  find(client: string, id = ''): AssessmentModel | null {
    const draft = this.#all().find((other) => other.client === client && other.id === id);
    return draft ? new AssessmentModel(draft.record) : null;
  }

  keep(client: string, id: string | undefined, record: AssessmentModel): void {
    const draft = { client, id: id ?? '', time: now(), record };
    this.#store([draft, ...this.#others(client, id)].slice(0, MOST));
  }

  drop(client: string, id?: string): void {
    this.#store(this.#others(client, id));
  }

  #others = (client: string, id = '') =>
    this.#all().filter((other) => other.client !== client || other.id !== id);

  #all(): readonly Draft[] {
    const drafts = this.#storage.getNativeStorage<readonly Draft[]>(KEY);
    return Array.isArray(drafts) ? (drafts as Draft[]).filter(({ time }) => time + KEPT_FOR > now()) : [];
  }

  #store(drafts: readonly Draft[]): void {
    if (drafts.length) this.#storage.setNativeStorage(KEY, drafts);
    else this.#storage.clearNativeStorage(KEY);
  }
}
