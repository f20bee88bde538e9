import {
  type QuestionOption,
  type QuestionRecord,
  isChosen,
  isTicked,
  startQuestion,
  tickedValues,
} from '@core/people/client-questions/question';
import { escapeText } from '@core/records/markup';
import { wordsOf } from '@core/records/show-markup';
import type { DynamicField } from '../dynamic-form/dynamic-field';

/** An option while it is edited. */
export interface EditedOption extends QuestionOption {
  readonly name?: string;
  /** Its label as it reads, without markup. */
  readonly text: string;
}

/** What the editor gives back: the fields of the question that it has to do with. */
export interface QuestionChange extends Omit<QuestionRecord, 'answers'> {
  /** The options chosen beforehand: the value of one, or a list where several can be. */
  readonly answers?: string | readonly string[];
}

const TEXTS = ['header', 'paragraph', 'signature'];

export function editFields(question: QuestionRecord): readonly DynamicField[] {
  const { type = '', label = '', required = false, helpText = '', placeholder = '' } = question;
  const title = type === 'paragraph' ? 'Content' : 'Label';
  const words: DynamicField = { type: 'editor', name: 'label', label: title, value: label };
  if (TEXTS.includes(type)) return [words];
  const need: DynamicField = { type: 'toggle', name: 'required', label: 'Required', value: required };
  if (type === 'checkbox') return [need, words];
  return [
    need,
    words,
    { type: 'text', name: 'helpText', label: 'Help Text', value: helpText },
    { type: 'text', name: 'placeholder', label: 'Placeholder', value: placeholder },
  ];
}

/** Whether the business writes the options itself. That of a single box never shows. */
export const hasOptions = (question: QuestionRecord) =>
  isChosen(question) || question.type === 'checkbox-group';

/** Answers are told apart by the value: of two with the same one, the second gets its own. */
export function toOptions({ values }: QuestionRecord): readonly EditedOption[] {
  const taken = (values ?? []).map(({ value }) => value);
  return (values ?? []).map((option, place) => {
    if (taken.indexOf(option.value) < place) taken[place] = freeValue(taken);
    return { ...option, value: taken[place] ?? option.value, text: wordsOf(option.label) };
  });
}

/** A number in use is passed over, as it stays with its option when another one goes. */
function freeValue(taken: readonly string[]): string {
  let number = taken.length + 1;
  while (taken.includes(`option-${number}`)) number++;
  return `option-${number}`;
}

/** The option that is chosen beforehand, where only one can be. */
export const chosenBeforehand = (question: QuestionRecord): string =>
  isChosen(question) ? (startQuestion(question, true).answers ?? '') : '';

export function withNewOption(options: readonly EditedOption[]): readonly EditedOption[] {
  const value = freeValue(options.map((option) => option.value));
  const text = 'option name';
  return [...options, { name: value, value, label: text, text, selected: false }];
}

export function toChange(
  question: QuestionRecord,
  fields: QuestionRecord,
  options: readonly EditedOption[],
  chosen: string,
): QuestionChange {
  const { type } = question;
  const values = options.map(({ text, ...option }) => ({
    ...option,
    // A label that was left alone keeps its looks.
    label: text === wordsOf(option.label) ? option.label : escapeText(text),
    selected: isChosen(question) ? option.value === chosen : Boolean(option.selected),
  }));
  const change = { ...fields, type, values };
  if (isChosen(question)) return { ...change, answers: chosen };
  return isTicked(question) ? { ...change, answers: tickedValues(change) } : change;
}
