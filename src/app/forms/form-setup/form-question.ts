import { now } from '@core/records/clock';
import type { QuestionRecord } from '@core/people/client-questions/question';

/** A question in the business's form editor. */
export interface FormQuestion extends QuestionRecord {
  readonly id: number;
  readonly name?: string;
  readonly className?: string;
  /** The kind of question with its icon, used by the editor on the website. */
  readonly text?: string;
}

export interface QuestionTemplate {
  readonly type: string;
  readonly title: string;
  /** The icon on the website. */
  readonly mark: string;
  readonly icon: string;
  readonly options?: readonly string[];
}

const THREE_OPTIONS = ['Option 1', 'Option 2', 'Option 3'];

/** The kinds of questions, in display order. */
export const QUESTION_TEMPLATES: readonly QuestionTemplate[] = [
  { type: 'header', title: 'Header', mark: 'fal fa-heading', icon: 'text-outline' },
  { type: 'paragraph', title: 'Paragraph', mark: 'fas fa-paragraph', icon: 'reader-outline' },
  { type: 'text', title: 'Text Field', mark: 'fal fa-rectangle-wide', icon: 'remove-outline' },
  { type: 'textarea', title: 'Text Area', mark: 'fal fa-file-alt', icon: 'document-text-outline' },
  { type: 'number', title: 'Number', mark: 'fal fa-hashtag', icon: 'calculator-outline' },
  {
    type: 'checkbox',
    title: 'Checkbox',
    mark: 'fal fa-check-square',
    icon: 'checkbox-outline',
    options: ['Checkbox'],
  },
  {
    type: 'checkbox-group',
    title: 'Checkbox Group',
    mark: 'fal fa-ballot-check',
    icon: 'list-outline',
    options: ['Option 1'],
  },
  {
    type: 'radio-group',
    title: 'Radio Group',
    mark: 'fal fa-ballot',
    icon: 'radio-button-on-outline',
    options: THREE_OPTIONS,
  },
  {
    type: 'select',
    title: 'Select Dropdown',
    mark: 'fal fa-tasks-alt',
    icon: 'chevron-expand-outline',
    options: THREE_OPTIONS,
  },
  { type: 'date', title: 'Date Field', mark: 'fal fa-calendar-alt', icon: 'calendar-outline' },
];

/** Gives an id to questions without one, so that they can be edited. */
export function withIds(questions: readonly QuestionRecord[]): readonly FormQuestion[] {
  const time = now();
  return questions.map((question, index) => ({
    ...question,
    id: Number((question as Partial<FormQuestion>).id) || time + index,
  }));
}

export function newQuestion(
  { type, title, mark, options }: QuestionTemplate,
  others: readonly FormQuestion[],
): FormQuestion {
  const values = options?.map((label, index) => ({
    label,
    value: `option-${index + 1}`,
    selected: type === 'select' && index === 0,
  }));
  const text = `${title} <i class="${mark}"></i>${type === 'header' ? ' ' : ''}`;
  return copyQuestion({ type, label: title, text, ...(values && { values }) }, others);
}

/** Copies a question with a new id and name. The id is unique even if two copies are made in the same millisecond. */
export function copyQuestion(
  question: Omit<FormQuestion, 'id'>,
  others: readonly FormQuestion[],
): FormQuestion {
  const id = Math.max(now(), ...others.map((other) => other.id + 1));
  const isField = !['header', 'paragraph'].includes(question.type ?? '');
  return {
    ...question,
    id,
    name: `${question.type}-${id}`,
    ...(isField && { className: 'form-control' }),
  };
}
