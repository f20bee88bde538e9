import { Injectable } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import { ClientModel as Client } from '@core/people/client.model';

/** What a client has answered in the business's form. */
export interface Submission {
  /** JSON text; empty before the first submission. */
  readonly quests_builder_answer?: string | null;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly quests_submittion_date?: string | null;
  readonly digital_signature?: { readonly signature?: string; readonly title?: string } | null;
}

/** The requests about a client's form, beside that of `ClientService` which stores it. */
@Injectable({ providedIn: 'root' })
export class ClientAnswersService extends BaseDataService {
  readonly getAswersQuestions = (cid: string) => this.hapiGet(Client.ANSWERS_QUESTIONS, { cid });
  readonly deleteAswersQuestions = (id: string) => this.hapiDelete(Client.ANSWERS_QUESTIONS, id);
}
