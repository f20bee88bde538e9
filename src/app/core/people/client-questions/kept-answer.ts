import {
  type QuestionOption,
  type QuestionRecord,
  isChosen,
  isTicked,
  isTyped,
  tickedValues,
} from './question.ts';

type Marked = QuestionRecord & { readonly id?: unknown; readonly name?: unknown };

/**
 * Finds the earlier answer to a question. Questions from older forms may have no id until the business saves
 * its form again, so this compares the first of id, name and label that both have.
 */
export const answerTo = <T extends QuestionRecord>(
  question: Marked,
  answers: readonly (T & Marked)[],
): T | undefined =>
  answers.find((answer) => {
    const key = (['id', 'name', 'label'] as const).find((name) => question[name] && answer[name]);
    return key !== undefined && String(question[key]) === String(answer[key]);
  });

/** Returns the latest version of a question with the earlier answer, if that is still possible. */
export function withAnswerOf(question: QuestionRecord, before: QuestionRecord | undefined): QuestionRecord {
  if (!before || before.type !== question.type) return question;
  if (isTyped(question)) return { ...question, userData: before.userData };
  // An option with a different label is a different answer.
  const wasOffered = ({ value, label }: QuestionOption) =>
    before.values?.some((option) => option.value === value && option.label === label);
  if (isTicked(question)) {
    const ticked = tickedValues(before);
    const values = question.values?.map((option) => ({
      ...option,
      selected: ticked.includes(option.value) && wasOffered(option),
    }));
    return { ...question, values };
  }
  const isOffered = question.values?.some((option) => option.value === before.answers && wasOffered(option));
  return isChosen(question) && isOffered ? { ...question, answers: before.answers } : question;
}
