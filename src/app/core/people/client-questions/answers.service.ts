import { Injectable, inject } from '@angular/core';
import { type Write, WriteService } from '@core/data/write.service';
import { ClientService } from '../client.service';
import type { CommunicationPreferences } from './communication-preferences';
import type { QuestionForm } from './question-form';

/** A completed client form. */
export interface FilledForm {
  readonly questions: QuestionForm;
  /** A PNG data URL, or "" if no signature is needed. */
  readonly signature: string;
  /** Null if the form doesn't ask for them or they haven't changed. */
  readonly preferences: CommunicationPreferences | null;
  /** Updates the form to the business's latest version, keeping what was entered. */
  readonly renew: () => Promise<unknown>;
}

@Injectable({ providedIn: 'root' })
export class AnswersService {
  readonly #clients = inject(ClientService);
  readonly #writes = inject(WriteService);

  /**
   * Saves the answers and preferences in two requests. If the second one fails, the next attempt sends both
   * again.
   */
  async store(client_id: string | undefined, form: FilledForm): Promise<boolean> {
    const { questions, signature, preferences } = form;
    const answers = {
      client_id,
      quests_answers: questions.answers(),
      form_key: questions.key,
      digital_signature: encodeURIComponent(signature),
    };
    const ok = 'Answers were successfully saved';
    const send: Write['send'][] = [() => this.#clients.setAswersQuestions(answers)];
    if (preferences)
      send.push(() => this.#clients.saveCommunicationPreferences({ client_id, ...preferences }));
    for (const [place, request] of send.entries()) {
      const isLast = place === send.length - 1;
      const stored = await this.#writes.runWrite({ send: request, rule: 'result', ...(isLast && { ok }) });
      if (stored) continue;
      // The answers are refused if the form has changed or another user has completed it.
      if (place === 0) void form.renew().catch(() => undefined);
      return false;
    }
    return true;
  }
}
