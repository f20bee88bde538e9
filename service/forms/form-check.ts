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
  const changed = refuse('This form has changed in the meantime. Please look at it again.');
  if (given.length > asked.length) throw changed;
  return asked.map((question) => {
    const answer = answerTo(question, given);
    if (!answer || wordsOf(answer) !== wordsOf(question)) throw changed;
    const answered = withAnswerOf({ ...question, answers: undefined }, answer);
    if (isUnanswered(answered)) throw refuse('Please enter all fields');
    return toClientAnswer(answered);
  });
}

/** All that is to be read of a question: "option 1" may have been a no when it was ticked. */
const wordsOf = ({ label, description, helpText, values }: QuestionRecord): string =>
  JSON.stringify(
    [label, description, helpText, ...(values ?? []).map((option) => option.label)].map((text) => text ?? ''),
  );
