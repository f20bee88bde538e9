/*
 * Checks `hasSignedPreferences` with six clients, of whom only the first counts as having signed;
 * each of the others lacks at least one condition. The settings come from a fake
 * `ClientAreaService` and the submission from a spy on `hapiGet`, so the reading of both replies
 * is tested as well.
 */
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { ClientAreaService } from '../client-area.service';
import { ClientAnswersService } from './client-answers.service';

const SIGNATURE = { type: 'digital_signature' };
const PREFERENCES = { type: 'communication_preferences' };
/**
 * Has no `exist_communication_preferences`, which the service then takes as true. That is why the
 * fourth client sets it to 0.
 */
const SIGNED = { quests_builder_answer: '[]', digital_signature: { signature: '/files/1.png' } };
const reply = (message: string, payload: object) => of<Reply>({ message, result: { [message]: payload } });

it.each<[what: string, isSigned: boolean, extras: readonly object[], submission: object, isOn: 0 | 1]>([
  ['who has signed them', true, [SIGNATURE, PREFERENCES], SIGNED, 1],
  ['who has never completed the form', false, [SIGNATURE, PREFERENCES], { quests_builder_answer: '' }, 1],
  ['whose signed form has no preferences', false, [SIGNATURE], SIGNED, 1],
  [
    'who signed before the form had them',
    false,
    [SIGNATURE, PREFERENCES],
    { ...SIGNED, exist_communication_preferences: 0 },
    1,
  ],
  ['whose form has no signature', false, [PREFERENCES], { quests_builder_answer: '[]' }, 1],
  ['whose business has turned the form off', false, [SIGNATURE, PREFERENCES], SIGNED, 0],
])('tells whether preferences were signed by a client %s', async (_, isSigned, extras, given, isOn) => {
  const settings = { quests_enabled: isOn, quests_builder_options: { quests_custom_data: extras } };
  const area = { getClientAreaSettings: () => reply('client_area_settings', settings) };
  TestBed.configureTestingModule({ providers: [{ provide: ClientAreaService, useValue: area }] });
  const answers = TestBed.inject(ClientAnswersService);
  // The spy still takes effect after construction, as `getAswersQuestions` looks up `hapiGet` on
  // each call. Echoing the code as the message spares the test from knowing the request's name.
  vi.spyOn(answers, 'hapiGet').mockImplementation((code) => reply(code, given));
  expect(await answers.hasSignedPreferences('1')).toBe(isSigned);
});
