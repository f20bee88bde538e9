import { Injectable, inject } from '@angular/core';
import { type Write, WriteService } from '@core/data/write.service';
import { ClientService } from '../client.service';
import type { CommunicationPreferences } from './communication-preferences';
import type { QuestionForm } from './question-form';

/** A client form as it was filled in. */
export interface FilledForm {
  readonly questions: QuestionForm;
  /** PNG data address, or "" when none is asked for. */
  readonly signature: string;
  /** None when they aren't asked for, or are as they were. */
  readonly preferences: CommunicationPreferences | null;
  /** Shows the form as the business has it by now, with all that was entered. */
  readonly renew: () => Promise<unknown>;
}

@Injectable({ providedIn: 'root' })
export class AnswersService {
  readonly #clients = inject(ClientService);
  readonly #writes = inject(WriteService);

  /** Answers and preferences travel apart; only both together are the form. The next try sends both again. */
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
      // Answers are refused when the form has been changed, or filled in by somebody else, since it was opened.
      if (place === 0) void form.renew().catch(() => undefined);
      return false;
    }
    return true;
  }
}
