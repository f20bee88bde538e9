import type { Locator, Page } from '@playwright/test';
import { answer, sign } from '../accounts/questions.ts';
import { writes } from './writes.ts';

async function fillIn(form: Locator, page: Page): Promise<void> {
  await answer(form);
  await form.getByLabel('My answers are true').check();
  await sign(page, form);
}

const QUESTIONS = {
  who: 'aaliyah.brooks@example.com',
  form: 'app-client-questions',
  also: fillIn,
  taps: ['Save'],
};

writes({
  "a client's answers": { ...QUESTIONS, sends: 'answers_questions' },
  "a client's preferences": { ...QUESTIONS, sends: 'save_communication_preferences' },
  'a new client account': {
    done: /an account with this email address already/,
    who: null,
    sends: 'signup_client',
    at: '/client-signup?ptid=1',
    form: 'app-client-signup',
    fill: {
      'First name': 'Will',
      'Last name': 'Oduya',
      Email: 'will@example.com',
      Password: 'will-has-a-secret',
      Phone: '0491 570 111',
      'I accept the': true,
    },
    also: fillIn,
    taps: ['Create client account'],
  },
  'a new business': {
    done: /address is taken/,
    who: null,
    sends: 'register_business',
    at: '/authentication-register',
    form: 'app-authentication-register',
    fill: {
      'First name': 'Ann',
      'Last name': 'Lee',
      Phone: '0491 570 000',
      Email: 'ann@example.com',
      Password: 'annlee-secret',
      'Business name': 'Ann Lee Training',
    },
    adds: true,
    taps: ['Create account'],
  },
  'a forgotten password': {
    who: null,
    sends: 'reset_password',
    at: '/authentication-password-reset',
    form: 'app-authentication-password-reset',
    fill: { Email: 'client@example.com' },
    taps: ['Email me reset instructions'],
  },
});
