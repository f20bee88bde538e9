import { type QuestionRecord, isChosen, isTicked, isTyped, tickedValues } from './question.ts';

type Marked = QuestionRecord & { readonly id?: unknown; readonly name?: unknown };

/**
 * What was answered to a question before. Questions made elsewhere may lack an id, and get one when the business next saves
 * its form: they are told apart by the first mark that both have.
 */
export const answerTo = <T extends QuestionRecord>(
  question: Marked,
  answers: readonly (T & Marked)[],
): T | undefined =>
  answers.find((answer) => {
    const mark = (['id', 'name', 'label'] as const).find((name) => question[name] && answer[name]);
    return mark !== undefined && String(question[mark]) === String(answer[mark]);
  });

/** A question as it is asked by now, with what was answered before, as far as that is still offered. */
export function withAnswerOf(question: QuestionRecord, before: QuestionRecord | undefined): QuestionRecord {
  if (!before || before.type !== question.type) return question;
  if (isTyped(question)) return { ...question, userData: before.userData };
  if (isTicked(question)) {
    const ticked = tickedValues(before);
    const values = question.values?.map((option) => ({ ...option, selected: ticked.includes(option.value) }));
    return { ...question, values };
  }
  const isOffered = question.values?.some(({ value }) => value === before.answers);
  return isChosen(question) && isOffered ? { ...question, answers: before.answers } : question;
}
