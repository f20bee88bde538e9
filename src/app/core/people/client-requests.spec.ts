/*
 * Checks the request path and the fields that four write calls of the client service send.
 */
import type { Observable } from 'rxjs';
import { sentBy } from '@core/data/sent-by';
import { ClientService } from './client.service';

/**
 * The save methods must pass this body on unchanged, so its contents don't matter.
 */
const ANY = { any: 'field' };

describe('ClientService', () => {
  it.each<[string, object, (service: ClientService) => Observable<unknown>]>([
    ['set/client', ANY, (s) => s.save(ANY)],
    ['delete/client', { delete_id: '1' }, (s) => s.delete('1')],
    ['set/save_communication_preferences', ANY, (s) => s.saveCommunicationPreferences(ANY)],
    ['set/answers_questions', ANY, (s) => s.setAswersQuestions(ANY)],
  ])('sends %s %j', (path, fields, call) => {
    expect(sentBy(ClientService, call)).toEqual([path, fields]);
  });
});
