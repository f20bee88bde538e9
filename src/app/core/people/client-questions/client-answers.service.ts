import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import { toBoolean } from '@core/records/base-model-helpers';
import { ClientAreaService } from '../client-area.service';
import { ClientModel as Client } from '../client.model';
import { type WithForm, asksToSignPreferences } from './communication-preferences';

/** A client's answers to the business's form. */
export interface Submission {
  /** JSON text, or empty before the first submission. */
  readonly quests_builder_answer?: string | null;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly quests_submittion_date?: string | null;
  readonly digital_signature?: { readonly signature?: string; readonly title?: string } | null;
  /** Whether the form also asked for communication preferences. */
  readonly exist_communication_preferences?: unknown;
}

/** Loads and deletes the answers of a client form. `ClientService` saves them. */
@Injectable({ providedIn: 'root' })
export class ClientAnswersService extends BaseDataService {
  readonly #area = inject(ClientAreaService);

  readonly getAswersQuestions = (cid: string) => this.hapiGet(Client.ANSWERS_QUESTIONS, { cid });
  readonly deleteAswersQuestions = (id: string) => this.hapiDelete(Client.ANSWERS_QUESTIONS, id);

  /**
   * Whether the client has signed the form with their communication preferences. If so, they can only be
   * changed with a new form.
   */
  async hasSignedPreferences(clientId: string): Promise<boolean> {
    const [settings, given] = await Promise.all([
      lastValueFrom(this.#area.getClientAreaSettings()),
      lastValueFrom(this.getAswersQuestions(clientId)),
    ]);
    const { digital_signature, exist_communication_preferences: wereAsked = true } =
      payloadOf<Submission>(given);
    const isSigned = Boolean(digital_signature?.signature) && toBoolean(wereAsked);
    return isSigned && asksToSignPreferences(payloadOf<WithForm>(settings));
  }
}
