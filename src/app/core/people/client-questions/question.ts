import { isEmpty } from '../../records/texts.ts';

export interface QuestionOption {
  /** Markup. */
  readonly label?: string;
  readonly value: string;
  readonly selected?: boolean;
}

/** An entry of the client form. Other fields from the form builder are kept unchanged. */
export interface QuestionRecord {
  readonly type?: string;
  /** Markup: the question, or the text of a heading or paragraph. */
  readonly label?: string;
  readonly required?: boolean;
  readonly description?: string;
  readonly helpText?: string;
  readonly placeholder?: string;
  readonly values?: readonly QuestionOption[] | null;
  /** The answer: a text while typing, and a list once saved. */
  readonly userData?: string | readonly string[] | null;
  /** The selected option of a radio group or drop-down. */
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

/**
 * Reads the questions from JSON text. Throws if that fails, so that the form isn't overwritten by an empty
 * one.
 */
export function parseQuestions(definition: unknown): readonly QuestionRecord[] {
  if (isEmpty(definition)) return [];
  if (typeof definition === 'string') return parseQuestions(JSON.parse(definition));
  if (!Array.isArray(definition)) throw new TypeError('A client form is a list of questions');
  return (definition as readonly unknown[]).filter(
    (question): question is QuestionRecord => Boolean(question) && typeof question === 'object',
  );
}

/** The same for filling in a form. An invalid form has no questions here, as it must not stop the app. */
export function readQuestions(definition: unknown): readonly QuestionRecord[] {
  try {
    return parseQuestions(definition);
  } catch {
    return [];
  }
}

/** Prepares a question for display, with its saved answer or the business's default. */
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
  // A saved answer takes priority, even if nothing was selected.
  if (Array.isArray(userData)) return (userData as readonly string[])[0] ?? '';
  return answers || (tickedValues(question).at(-1) ?? '');
}

/**
 * Whether a required answer is missing. Questions without options can't be answered, so they are never
 * missing.
 */
export function isUnanswered(question: QuestionRecord): boolean {
  if (!question.required) return false;
  // Saved answers are lists, even if nothing was entered.
  if (isTyped(question)) return [question.userData].flat().every(isEmpty);
  if (!question.values?.length) return false;
  if (isTicked(question)) return tickedValues(question).length === 0;
  return isChosen(question) && isEmpty(question.answers);
}

/** Returns a question with its answer in the service's format. */
export function toClientAnswer(question: QuestionRecord): QuestionRecord {
  const answered = { ...question, isInValidAnswer: undefined };
  if (isTyped(question)) return { ...answered, userData: [String(question.userData ?? '')] };
  if (isTicked(question)) return { ...answered, userData: tickedValues(question) };
  if (isChosen(question)) return { ...answered, userData: [question.answers ?? ''] };
  return answered;
}
