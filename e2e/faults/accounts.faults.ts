/*
 * Registers the writes around accounts: a client's questions, sign-up, password reset and the
 * remembered sign-in. Entries give a request name in sends, a form, and the labels to fill and
 * tap. Shared parts are spread in from QUESTIONS and REMEMBERED, and steps that labels can't
 * express are passed as the callbacks fillIn and remember.
 */
import type { Locator, Page } from '@playwright/test';
import { answer, sign } from '../accounts/questions.ts';
import { writes } from './writes.ts';

async function fillIn(form: Locator, page: Page): Promise<void> {
  await answer(form);
  await form.getByLabel('My answers are true').check();
  await sign(page, form);
}

/** The owner has signed in on this phone before, and signed out again. */
async function remember(page: Page): Promise<void> {
  // The callback runs inside the browser, where nothing from this module is in scope, so post, the
  // token and the person are defined within it. The relative paths and localStorage belong to the
  // page's own origin, so the app must be open already.
  await page.evaluate(async () => {
    const post = async (path: string, body: object) =>
      (await fetch(`/hapi/${path}/`, { method: 'POST', body: JSON.stringify(body) })).json();
    const device_token = 'A1';
    const person = { email: 'owner@example.com', password: 'korvanta-demo', remember_me: true };
    // The login has to come first: it sends remember_me with the same token that the next request
    // asks about.
    await post('login', { ...person, device_token });
    const { result } = await post('data/get/remembered_users', { device_token });
    localStorage.setItem('korvanta_device_unique_id', device_token);
    localStorage.setItem('remembered_users', JSON.stringify(Object.values(result.remembered_users)));
  });
  // Loads the app afresh, now that both keys are in storage.
  await page.goto('/');
}

const REMEMBERED = { who: null, at: '/', open: remember, form: 'app-authentication-remembers' };

/**
 * Both entries built on this take the same steps and differ just in sends, so one tap on Save
 * stands behind two requests.
 */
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
    done: /already an account with this email address/,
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
  'a one-tap sign-in': {
    ...REMEMBERED,
    sends: 'rememberme_restore',
    taps: [/^Sofia Marlowe/],
  },
  'a forgotten account': { ...REMEMBERED, sends: 'rememberme_clear', taps: ['Forget this account'] },
});
