/*
 * Creates a demo questionnaire and stores a signed set of answers for each active client except
 * the one whose email is LATE. addClientForm numbers the questions, answerAll pairs them with a
 * row of ANSWERS, and answer turns each short value into the fields its question type needs. The
 * same numbered questions go into the stored answers and into the client_form setting, so ids and
 * names agree between the two.
 */
import { addHours, subDays } from 'date-fns';
import { toClientAnswer } from '../../src/app/core/people/client-questions/question.ts';
import type { QuestionRecord } from '../../src/app/core/people/client-questions/question.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf, timeOf } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import { answersIn } from '../forms/client-form.ts';
import { activeClients } from './people.ts';
import { picture } from './pictures.ts';

/**
 * Values count from 1 while the rows in ANSWERS count choices from 0, so a given 1 picks the
 * second label, whose value is option-2.
 */
const options = (...labels: string[]) =>
  labels.map((label, index) => ({ label, value: `option-${index + 1}`, selected: false }));

const SIGNATURE = 'Your signature (Sign below)';

/**
 * The order matters twice. Ids and names come from the position, and each row of ANSWERS holds one
 * value per question that isn't a header or paragraph: eight values for these eleven entries. A
 * question added in the middle needs a value at the matching place in every row.
 */
const QUESTIONS: readonly QuestionRecord[] = [
  { type: 'header', label: 'About your health' },
  {
    type: 'paragraph',
    label:
      '<p>Your trainer reads this before your first session. Here is <a href="https://www.example.com/privacy">how we keep it safe</a>.</p>',
  },
  {
    type: 'radio-group',
    label: 'Has a doctor ever told you to avoid exercise?',
    required: true,
    helpText: 'If so, please bring a note from your doctor to the first session.',
    values: options('No', 'Yes', 'Yes, but not any more'),
  },
  {
    type: 'checkbox-group',
    label: 'Do any of these apply to you?',
    values: options('High blood pressure', 'Asthma', 'Back pain', 'Pregnancy'),
  },
  { type: 'date', label: 'When did you last see a doctor?' },
  { type: 'header', label: 'Your training' },
  {
    type: 'select',
    label: 'How often would you like to train?',
    required: true,
    values: options('Once a week', 'Twice a week', 'Three times a week or more'),
  },
  { type: 'number', label: 'How many hours do you sleep a night?', placeholder: 'Hours' },
  { type: 'text', label: 'Which sports have you done before?', placeholder: 'Running, yoga, ...' },
  {
    type: 'textarea',
    label: 'What would you like to achieve in the next three months?',
    required: true,
    placeholder: 'Your goal',
  },
  {
    type: 'checkbox',
    label: "My answers are true, and I'll tell my trainer if anything changes.",
    helpText: 'Your training is planned around your answers.',
    required: true,
    values: options('Checkbox'),
  },
];

/** A text, the index of a choice, or how many days ago a date was. */
type Given = string | number | readonly number[];

/** The answers of some clients, in the order of the questions. */
const ANSWERS: readonly (readonly Given[])[] = [
  [0, [], 60, 1, '7', 'Running', 'A pull-up without help.', [0]],
  [0, [2], 35, 0, '6', 'None, really', 'Sit at my desk without pain.', [0]],
  [2, [0], 9, 2, '7.5', 'Swimming, yoga', 'Ten kilometres in an hour.', [0]],
];

/** Hasn't answered yet, and is asked at the next sign-in. */
const LATE = 'aaliyah.brooks@example.com';

/** Adds the form that clients fill in when they sign up or next sign in. */
export function addClientForm(context: Context): void {
  // Headers and paragraphs are numbered too, so the first radio-group, third in the list, gets id
  // 3 and the name radio-group-3.
  const questions = QUESTIONS.map((question, index) => ({
    id: index + 1,
    name: `${question.type}-${index + 1}`,
    ...question,
  }));
  const date = (client: Client) => timeOf(addHours(dateOf(client.created_date), 10));
  const signature = picture(context.service, 'signature');
  // The index is counted after the filter, so the client left out uses up no row. Rows repeat when
  // they run out: the fourth client has index 3, and 3 % 3 gives row 0 again.
  activeClients(context)
    .filter(({ email }) => email !== LATE)
    .forEach((client, index) => {
      const answers = JSON.stringify(
        answerAll(questions, ANSWERS[index % ANSWERS.length] ?? [], context.now),
      );
      const signed = { signature, title: SIGNATURE };
      answersIn(context).add({ client_id: client.id, answers, date: date(client), ...signed });
    });
  context.saveSetting('client_form', {
    questions: JSON.stringify(questions),
    signature_label: SIGNATURE,
    communication_preferences: 1,
  });
  context.saveSetting('sign_up_fields', { fields: { phone1: 1, birthday: 0, gender: 0 } });
  context.saveSetting('client_area', {
    quests_enabled: 1,
    force_client_fill_questions: 1,
    terms_conditions_options: ['tc_display_on_client_signup', 'tc_display_purchasing_membership'],
    terms_conditions_message:
      '<p>Please cancel at least <b>12 hours</b> before a class. Train within your limits and tell us about injuries.</p>',
  });
}

/**
 * One iterator serves the whole list and moves on only at questions that take an answer, which
 * keeps the values aligned when headers and paragraphs are passed through unchanged. A row that is
 * too short yields an empty text for the rest.
 */
function answerAll(questions: readonly QuestionRecord[], given: readonly Given[], now: Date) {
  const answers = given.values();
  return questions.map((question) =>
    ['header', 'paragraph'].includes(question.type ?? '')
      ? question
      : toClientAnswer(answer(question, answers.next().value ?? '', now)),
  );
}

/**
 * The order of the checks matters: a date has no values either, so without the first check a given
 * 60 would be stored as the text "60" instead of the day 60 days before now.
 */
function answer(question: QuestionRecord, given: Given, now: Date): QuestionRecord {
  const { type, values } = question;
  if (type === 'date') return { ...question, userData: dayOf(subDays(now, Number(given))) };
  if (!values) return { ...question, userData: String(given) };
  if (typeof given === 'number') return { ...question, answers: values[given]?.value };
  // A list stays a list and a single value becomes a list of one. An empty list, or the empty text
  // of a short row, matches no index and leaves every option unselected.
  const indices = [given].flat();
  // The options are copied because the ones in QUESTIONS are shared by all clients. With [2], only
  // the third option is selected.
  return { ...question, values: values.map((one, index) => ({ ...one, selected: indices.includes(index) })) };
}
