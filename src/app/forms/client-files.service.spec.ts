/*
 * Checks the path and fields that `ClientFilesService` sends, one table row per call. Each row
 * holds the expected request and a function that makes the call, which `sentBy` runs to capture
 * what was sent.
 */
import type { Observable } from 'rxjs';
import { sentBy } from '@core/data/sent-by';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { ClientFilesService } from './client-files.service';

/**
 * `is_shared` and `rotate` are given as 1 and "90", while the rows expect true and 90, so the
 * model's conversion is covered too.
 */
const FILE = new SharedDocumentModel({ id: '8', public_filename: 'a.pdf', is_shared: 1, rotate: '90' });
/**
 * Shared by both `saveClientFile` rows. Their action decides the rest: only a rotation sends the
 * angle, and others send false.
 */
const SAVED_FILE = { client_id: '1', file_id: '8', public_filename: 'a.pdf', is_shared: true };

describe('ClientFilesService', () => {
  it.each<[string, object, (service: ClientFilesService) => Observable<unknown>]>([
    ['get/client_files', { cid: '1' }, (s) => s.getClientFiles('1')],
    [
      'set/client_files',
      { ...SAVED_FILE, rotate: false, changed: 'is_shared' },
      (s) => s.saveClientFile('1', FILE, 'share_action'),
    ],
    [
      'set/client_files',
      { ...SAVED_FILE, rotate: 90, changed: 'rotate' },
      (s) => s.saveClientFile('1', FILE, 'rotate_action'),
    ],
    ['delete/client_files', { delete_id: '8' }, (s) => s.deleteClientFile('8')],
    ['get/client_shared_files', {}, (s) => s.getMyFiles()],
    ['get/waivers_questionnaires_files', { cid: '1' }, (s) => s.getQuestionnairesFiles('1')],
    ['get/shared_documents', {}, (s) => s.getAll()],
    [
      'set/shared_documents',
      { file_id: '8', public_filename: 'a.pdf', is_shared: true, rotate: false, changed: 'public_filename' },
      (s) => s.save(FILE),
    ],
    ['delete/shared_documents', { delete_id: '8' }, (s) => s.delete('8')],
  ])('sends %s %j', (path, fields, call) => {
    expect(sentBy(ClientFilesService, call)).toEqual([path, fields]);
  });
});
