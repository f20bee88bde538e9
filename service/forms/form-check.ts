import { isUnanswered, tickedValues } from '../../src/app/core/people/client-questions/question.ts';
import type { QuestionRecord } from '../../src/app/core/people/client-questions/question.ts';
import { refuse } from '../core/refusal.ts';

/** Questions made elsewhere may lack an id. */
const keyOf = (question: QuestionRecord & { readonly id?: unknown; readonly name?: unknown }) =>
  String(question.id ?? question.name ?? question.label);

/** The form of the business decides which answers are needed, not what comes back with them. */
export function checkAnswers(asked: readonly QuestionRecord[], given: readonly QuestionRecord[]): void {
  const answers = new Map(given.map((answer) => [keyOf(answer), answer]));
  for (const question of asked) {
    const answer = answers.get(keyOf(question));
    const ticked = tickedValues(answer ?? {});
    const values = question.values?.map((option) => ({ ...option, selected: ticked.includes(option.value) }));
    const { userData, answers: chosen } = answer ?? {};
    if (!isUnanswered({ ...question, values, userData, answers: chosen })) continue;
    throw refuse(
      answer ? 'Please enter all fields' : 'This form has changed in the meantime. Please open it again.',
    );
  }
}
