import type { Context } from '../core/context.ts';

const option = (label: string) => ({
  label,
  value: label.toLowerCase().replaceAll(' ', '-'),
  selected: false,
});

const QUESTIONS = [
  { type: 'header', label: 'About your health' },
  {
    type: 'radio-group',
    label: 'Has a doctor ever told you to avoid exercise?',
    required: true,
    values: ['Yes', 'No'].map(option),
  },
  {
    type: 'checkbox-group',
    label: 'Do any of these apply to you?',
    values: ['High blood pressure', 'Asthma', 'Back pain', 'Pregnancy'].map(option),
  },
  {
    type: 'textarea',
    label: 'What would you like to reach in the next three months?',
    placeholder: 'Your goal',
  },
];

/** A form that new clients fill in when they sign up. */
export function addClientForm(context: Context): void {
  const questions = QUESTIONS.map((question, place) => ({
    id: place + 1,
    name: `question-${place + 1}`,
    ...question,
  }));
  context.saveSetting('client_form', {
    questions: JSON.stringify(questions),
    signature_label: '',
    communication_preferences: 1,
  });
  context.saveSetting('client_area', {
    quests_enabled: 1,
    terms_conditions_options: ['tc_display_on_client_signup', 'tc_display_purchasing_membership'],
    terms_conditions_message:
      '<p>Please cancel at least <b>12 hours</b> before a class. Train within your limits and tell us about injuries.</p>',
  });
}
