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

/** An option in the question editor. */
export interface EditedOption extends QuestionOption {
  readonly name?: string;
  /** The label without markup. */
  readonly text: string;
}

/** The fields that the question editor returns. */
export interface QuestionChange extends Omit<QuestionRecord, 'answers'> {
  /** The preselected options: one value, or a list if several can be chosen. */
  readonly answers?: string | readonly string[];
}

const TEXTS = ['header', 'paragraph', 'signature'];

export function editFields(question: QuestionRecord): readonly DynamicField[] {
  const { type = '', label = '', required = false, helpText = '', placeholder = '' } = question;
  const title = type === 'paragraph' ? 'Content' : 'Label';
  const labelField: DynamicField = { type: 'editor', name: 'label', label: title, value: label };
  if (TEXTS.includes(type)) return [labelField];
  const requiredField: DynamicField = {
    type: 'toggle',
    name: 'required',
    label: 'Required',
    value: required,
  };
  if (type === 'checkbox') return [requiredField, labelField];
  return [
    requiredField,
    labelField,
    { type: 'text', name: 'helpText', label: 'Help Text', value: helpText },
    { type: 'text', name: 'placeholder', label: 'Placeholder', value: placeholder },
  ];
}

/** Whether the options can be edited. A single checkbox has one too, but it's never shown. */
export const hasOptions = (question: QuestionRecord) =>
  isChosen(question) || question.type === 'checkbox-group';

/** Answers refer to options by value, so an option with the same value as an earlier one gets a new value. */
export function toOptions({ values }: QuestionRecord): readonly EditedOption[] {
  const taken = (values ?? []).map(({ value }) => value);
  return (values ?? []).map((option, index) => {
    if (taken.indexOf(option.value) < index) taken[index] = freeValue(taken);
    return { ...option, value: taken[index] ?? option.value, text: wordsOf(option.label) };
  });
}

/** Returns the next unused value. Options keep their values when others are removed, so there may be gaps. */
function freeValue(taken: readonly string[]): string {
  let number = taken.length + 1;
  while (taken.includes(`option-${number}`)) number++;
  return `option-${number}`;
}

/** The value of the preselected option, or "" if several can be chosen. */
export const preselectedOption = (question: QuestionRecord): string =>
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
    // An unchanged label keeps its formatting.
    label: text === wordsOf(option.label) ? option.label : escapeText(text),
    selected: isChosen(question) ? option.value === chosen : Boolean(option.selected),
  }));
  const change = { ...fields, type, values };
  if (isChosen(question)) return { ...change, answers: chosen };
  return isTicked(question) ? { ...change, answers: tickedValues(change) } : change;
}
