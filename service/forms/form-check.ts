import { answerTo, withAnswerOf } from '../../src/app/core/people/client-questions/kept-answer.ts';
import { isUnanswered, toClientAnswer } from '../../src/app/core/people/client-questions/question.ts';
import type { QuestionRecord } from '../../src/app/core/people/client-questions/question.ts';
import { refuse } from '../core/refusal.ts';

/**
 * Adds the submitted answers to the business's form. Rejects them if the form's texts have changed, as clients must only
 * sign what they have read.
 */
export function answeredForm(
  questions: readonly QuestionRecord[],
  submitted: readonly QuestionRecord[],
): readonly QuestionRecord[] {
  const changed = refuse('This form has changed since you opened it. Please check it again.');
  if (submitted.length > questions.length) throw changed;
  return questions.map((question) => {
    const answer = answerTo(question, submitted);
    if (!answer || textsOf(answer) !== textsOf(question)) throw changed;
    const answered = withAnswerOf({ ...question, answers: undefined }, answer);
    if (isUnanswered(answered)) throw refuse('Please enter all fields');
    return toClientAnswer(answered);
  });
}

/** All texts of a question, including its options: "option-1" may have meant "No" when the client chose it. */
const textsOf = ({ label, description, helpText, values }: QuestionRecord): string =>
  JSON.stringify(
    [label, description, helpText, ...(values ?? []).map((option) => option.label)].map((text) => text ?? ''),
  );
