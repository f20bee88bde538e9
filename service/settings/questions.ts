import { parseQuestions } from '../../src/app/core/people/client-questions/question.ts';
import type { QuestionRecord } from '../../src/app/core/people/client-questions/question.ts';
import { refuse } from '../core/refusal.ts';

/** What nobody could read later is refused now. */
export function questionsIn(form: string): readonly QuestionRecord[] {
  try {
    return parseQuestions(form);
  } catch {
    throw refuse('The questions could not be read.');
  }
}
