import { type QuestionRecord, isChosen, isTicked, isTyped, tickedValues } from './question.ts';

/** By what an answer finds its question again. Questions made elsewhere may lack an id. */
export const keyOf = (
  question: QuestionRecord & { readonly id?: unknown; readonly name?: unknown },
): string => String(question.id ?? question.name ?? question.label);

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
