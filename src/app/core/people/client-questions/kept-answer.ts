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
  // Under other words it is another choice.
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
