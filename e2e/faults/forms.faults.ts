/*
 * Covers the setup of the client form, its on and off switches, the sign-up fields, and
 * submissions that a trainer enters or clears for a client. Setup cases start at a settings tab
 * given in the address, while the submission cases go through the client's own page by way of
 * toForm.
 */
import type { Locator, Page } from '@playwright/test';
import { answer, sign } from '../accounts/questions.ts';
import { writes } from './writes.ts';

const SETUP = { at: '/setting-client-area?tab=CLIENT_FORM_SETUP_TAB', form: 'app-setting-client-area' };
const toForm = (client: RegExp) => ['Clients', 'Client Management', client, 'Client Form'];
const inSwitch = (name: string) => (page: Page) => page.getByRole('switch', { name });

/**
 * Two cases spread this and differ only in sends, so the same filled form and the same Save stand
 * behind both the answers and the preferences.
 */
const FILLED_IN = {
  to: [...toForm(/^Aaliyah Brooks/), 'Fill in client form submission'],
  form: 'app-clients-client-form',
  // The check and uncheck calls set a state and don't toggle, so the result is the same whatever
  // the boxes showed before. Note that sign takes the page first and the form second, the reverse
  // of this function's own parameters.
  also: async (form: Locator, page: Page) => {
    await answer(form);
    await form.getByLabel('My answers are true').check();
    await form.getByLabel('Marketing / News / Promos: Text').uncheck();
    await sign(page, form);
  },
  taps: ['Save'],
};

writes({
  'the questions of the client form': {
    ...SETUP,
    sends: 'pt_questions',
    // Adds a question before Save. Both lookups search the whole page, so the form argument goes
    // unused.
    also: async (_setup, page) => {
      await page.getByRole('button', { name: 'Add Question' }).click();
      await page.getByRole('menuitem', { name: 'Date Field' }).click();
    },
    taps: ['Save'],
  },
  'a client form without questions': { ...SETUP, sends: 'pt_questions', taps: ['Reset Form', 'Yes'] },
  'a required signature': {
    ...SETUP,
    sends: 'pt_questions',
    taps: [inSwitch('Require Digital Signature')],
  },
  'the client form turned off': {
    ...SETUP,
    sends: 'my_website_settings',
    taps: [inSwitch('Activate custom Form Builder')],
  },
  'the fields of the sign-up form': {
    at: SETUP.at,
    to: ['Edit default client sign up form'],
    form: 'app-signup-form-custom-modal',
    sends: 'custom_sign_up_fields',
    fill: { City: true },
    elsewhere: { Injuries: true },
    taps: ['Save'],
  },
  'answers entered by a trainer': { ...FILLED_IN, sends: 'answers_questions' },
  'preferences entered by a trainer': { ...FILLED_IN, sends: 'save_communication_preferences' },
  'a cleared submission': {
    sends: 'answers_questions',
    to: toForm(/^Ben Carter/),
    form: 'app-clients-client-form',
    taps: ['Clear submission', 'Yes'],
  },
});
