import { Injectable } from '@angular/core';
import { Drafts } from '@core/session/drafts';
import { AssessmentModel } from './assessment.model';

const nameOf = (client: string, id = '') => `${client}/${id}`;

/** What has been measured but not saved; a new assessment has no id. */
@Injectable({ providedIn: 'root' })
export class AssessmentDrafts {
  readonly #drafts = new Drafts<object>('assessment');

  find(client: string, id?: string): AssessmentModel | null {
    const record = this.#drafts.find(nameOf(client, id));
    return record && new AssessmentModel(record);
  }

  keep(client: string, id: string | undefined, record: object): void {
    this.#drafts.keep(nameOf(client, id), record);
  }

  drop(client: string, id?: string): void {
    this.#drafts.drop(nameOf(client, id));
  }
}
