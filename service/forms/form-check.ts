import { answerTo, withAnswerOf } from '../../src/app/core/people/client-questions/kept-answer.ts';
import { isUnanswered, toClientAnswer } from '../../src/app/core/people/client-questions/question.ts';
import type { QuestionRecord } from '../../src/app/core/people/client-questions/question.ts';
import { refuse } from '../core/refusal.ts';

/**
 * The form of the business with the answers that came back. Its words, and what it needs to know, are the business's: nobody
 * signs others than they have read, nor can anybody change them.
 */
export function answeredForm(
  asked: readonly QuestionRecord[],
  given: readonly QuestionRecord[],
): readonly QuestionRecord[] {
  return asked.map((question) => {
    const answer = answerTo(question, given);
    if (!answer || (answer.label ?? '') !== (question.label ?? ''))
      throw refuse('This form has changed in the meantime. Please look at it again.');
    const answered = withAnswerOf({ ...question, answers: undefined }, answer);
    if (isUnanswered(answered)) throw refuse('Please enter all fields');
    return toClientAnswer(answered);
  });
}
