import { Injectable } from '@angular/core';
import { Drafts } from '@core/session/drafts';
import { AssessmentModel } from './assessment.model';

const nameOf = (client: string, id = '') => `${client}/${id}`;

/** What has been measured but not saved; a new assessment has no id. */
@Injectable({ providedIn: 'root' })
export class AssessmentDrafts {
  readonly #drafts = new Drafts<{ readonly record: object; readonly begun: object }>('assessment');

  find(client: string, id?: string): AssessmentModel | null {
    const draft = this.#drafts.find(nameOf(client, id));
    return draft && new AssessmentModel(draft.record);
  }

  /** The assessment as it was when the draft was begun. */
  findBegun(client: string, id?: string): AssessmentModel | null {
    const draft = this.#drafts.find(nameOf(client, id));
    return draft && new AssessmentModel(draft.begun);
  }

  keep(client: string, id: string | undefined, record: object, begun: object): void {
    this.#drafts.keep(nameOf(client, id), { record, begun });
  }

  drop(client: string, id?: string): void {
    this.#drafts.drop(nameOf(client, id));
  }
}
