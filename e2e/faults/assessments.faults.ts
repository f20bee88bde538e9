/*
 * Registers the writes to a client's assessments, to the birthday reached from one, and to the
 * custom fields of the business. Entries extend LIST, the path to one client's assessments. A step
 * is a label, a pattern, or a function that turns the page into a locator, used where no fixed
 * label would do.
 */
import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const LIST = ['Clients', 'Client Management', /^Aaliyah Brooks/, 'Assessments'];
/**
 * The locator is resolved when the step runs, so it means whichever row is on top at that moment.
 */
const latest = (page: Page) => page.locator('app-client-assessments .row').first();
/**
 * Several buttons may share this name, and a click on more than one match fails, hence first().
 */
const more = (page: Page) => page.getByRole('button', { name: 'More' }).first();

writes({
  'a new assessment': {
    sends: 'assessment',
    to: [...LIST, 'New assessment'],
    form: 'app-assessment',
    fill: { Weight: '63.5', Height: '166' },
    adds: true,
    taps: ['Save'],
  },
  'a changed assessment': {
    sends: 'assessment',
    to: [...LIST, latest],
    form: 'app-assessment',
    fill: { Weight: '64.5' },
    elsewhere: { Notes: 'Slept badly' },
    taps: ['Save'],
  },
  'a removed assessment': {
    sends: 'assessment',
    to: [...LIST, latest],
    form: 'app-assessment',
    taps: ['Remove', 'Yes'],
  },
  "a client's birthday": {
    sends: 'client',
    to: [...LIST, latest, (page) => page.locator('app-assessment .age')],
    form: 'app-edit-client-info-modal',
    fill: { Birthday: '1990-04-05' },
    taps: ['Save'],
  },
  'a new field of the business': {
    sends: 'assessment_custom',
    to: [...LIST, latest, 'Custom fields', 'Add custom field'],
    form: 'app-assessment-custom-field-modal-component',
    fill: { 'Field name': 'Reach' },
    adds: true,
    taps: ['Save'],
  },
  'a changed field of the business': {
    sends: 'assessment_custom',
    to: [...LIST, latest, 'Custom fields', more, inMenu('Edit')],
    form: 'app-assessment-custom-field-modal-component',
    fill: { 'Field name': 'Reach' },
    taps: ['Save', 'Yes'],
  },
  'a removed field of the business': {
    sends: 'assessment_custom',
    to: [...LIST, latest, 'Custom fields'],
    form: 'app-assessment',
    taps: [more, inMenu('Remove'), 'Yes'],
  },
});
