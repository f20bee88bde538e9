import { answerTo } from '../../src/app/core/people/client-questions/kept-answer.ts';
import { isUnanswered, tickedValues } from '../../src/app/core/people/client-questions/question.ts';
import type { QuestionRecord } from '../../src/app/core/people/client-questions/question.ts';
import { refuse } from '../core/refusal.ts';

/** The form of the business decides which answers are needed, not what comes back with them. */
export function checkAnswers(asked: readonly QuestionRecord[], given: readonly QuestionRecord[]): void {
  for (const question of asked) {
    const answer = answerTo(question, given);
    const ticked = tickedValues(answer ?? {});
    const values = question.values?.map((option) => ({ ...option, selected: ticked.includes(option.value) }));
    const { userData, answers: chosen } = answer ?? {};
    if (!isUnanswered({ ...question, values, userData, answers: chosen })) continue;
    throw refuse(
      answer ? 'Please enter all fields' : 'This form has changed in the meantime. Please look at it again.',
    );
  }
}
