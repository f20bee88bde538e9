import { isEmpty } from '../../records/texts.ts';

export interface QuestionOption {
  /** Markup. */
  readonly label?: string;
  readonly value: string;
  readonly selected?: boolean;
}

/** One entry of a business's client form. What else the form builder keeps in it travels along. */
export interface QuestionRecord {
  readonly type?: string;
  /** Markup: the question, or all there is of a header or a paragraph. */
  readonly label?: string;
  readonly required?: boolean;
  readonly description?: string;
  readonly helpText?: string;
  readonly placeholder?: string;
  readonly values?: readonly QuestionOption[] | null;
  /** The answer: a text while it is typed, a list once it is stored. */
  readonly userData?: string | readonly string[] | null;
  /** The chosen option of a radio group or a drop-down. */
  readonly answers?: string;
  readonly noDefaultSelected?: boolean;
  readonly isInValidAnswer?: boolean;
}

const TYPED = ['text', 'textarea', 'number', 'date'];
const TICKED = ['checkbox', 'checkbox-group'];
const CHOSEN = ['radio-group', 'select'];

export const isTyped = ({ type = '' }: QuestionRecord) => TYPED.includes(type);
export const isTicked = ({ type = '' }: QuestionRecord) => TICKED.includes(type);
export const isChosen = ({ type = '' }: QuestionRecord) => CHOSEN.includes(type);

export const tickedValues = ({ values }: QuestionRecord): readonly string[] =>
  (values ?? []).filter(({ selected }) => selected).map(({ value }) => value);

/** The questions in a form's JSON text. What can't be read throws, so that nobody stores a new form over it. */
export function parseQuestions(definition: unknown): readonly QuestionRecord[] {
  if (isEmpty(definition)) return [];
  if (typeof definition === 'string') return parseQuestions(JSON.parse(definition));
  if (!Array.isArray(definition)) throw new TypeError('A client form is a list of questions');
  return (definition as readonly unknown[]).filter(
    (question): question is QuestionRecord => Boolean(question) && typeof question === 'object',
  );
}

/** The same for those who only fill a form in. One that can't be read has no questions: it must not stop the app. */
export function readQuestions(definition: unknown): readonly QuestionRecord[] {
  try {
    return parseQuestions(definition);
  } catch {
    return [];
  }
}

/** A question as it shows at first, with its stored answer or with what the business has chosen beforehand. */
export function startQuestion(question: QuestionRecord, isDisabled: boolean): QuestionRecord {
  const { type, placeholder, userData } = question;
  return {
    ...question,
    placeholder: placeholder ?? '',
    ...(isChosen(question) && { answers: chosenAtFirst(question) }),
    ...(type === 'select' && !placeholder && { noDefaultSelected: tickedValues(question).length === 0 }),
    ...(type === 'date' && { userData: isDisabled ? ([userData].flat()[0] ?? '') : '' }),
  };
}

function chosenAtFirst(question: QuestionRecord): string {
  const { answers, userData } = question;
  // A stored answer holds, also when it is that nothing was chosen.
  if (Array.isArray(userData)) return (userData as readonly string[])[0] ?? '';
  return answers || (tickedValues(question).at(-1) ?? '');
}

/** Whether a needed answer is still to come. What offers no way to answer needs none. */
export function isUnanswered(question: QuestionRecord): boolean {
  if (!question.required) return false;
  // A stored answer is a list, also when nothing was typed.
  if (isTyped(question)) return [question.userData].flat().every(isEmpty);
  if (!question.values?.length) return false;
  if (isTicked(question)) return tickedValues(question).length === 0;
  return isChosen(question) && isEmpty(question.answers);
}

/** An answered question as it is stored. */
export function toClientAnswer(question: QuestionRecord): QuestionRecord {
  const answered = { ...question, isInValidAnswer: undefined };
  if (isTyped(question)) return { ...answered, userData: [String(question.userData ?? '')] };
  if (isTicked(question)) return { ...answered, userData: tickedValues(question) };
  if (isChosen(question)) return { ...answered, userData: [question.answers ?? ''] };
  return answered;
}
