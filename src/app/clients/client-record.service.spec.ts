/*
 * Checks which path and fields the client requests send, without a server. Each table row holds
 * the expected path, the expected fields and a call; `sentBy` makes the call on the service and
 * returns what was sent. A request added to the service can be covered by adding a row.
 */
import type { Observable } from 'rxjs';
import { sentBy } from '@core/data/sent-by';
import { ClientModel } from '@core/people/client.model';
import { ClientRecordService } from './client-record.service';

/**
 * The settings as a caller passes them. Without `isSetLogin` the row below expects `password:
 * false` in place of "x", and neither of the two flags.
 */
const LOGIN = { email: 'a@b.co', is_view_email: true, suspend_access: false, password: 'x' };
/**
 * The same settings once `isSetLogin` is true: `is_view_email` is sent under the name
 * `email_details`.
 */
const SAVED_LOGIN = { cid: '1', email: 'a@b.co', email_details: true, suspend_access: false, password: 'x' };
/**
 * For requests that pass their object on as it is, where the content doesn't matter.
 */
const ANY = { any: 'field' };
const client_id = '1';

describe('ClientRecordService', () => {
  it.each<[string, object, (service: ClientRecordService) => Observable<unknown>]>([
    [
      'set/edit_client_fields',
      { goals: 'Run', plan: 'A', client_id },
      (s) => s.saveExtendFields(new ClientModel({ goals: 'Run', plan: 'A', first: 'Ann' }), '1'),
    ],
    ['set/client_billing_address', ANY, (s) => s.saveBilling(ANY)],
    ['get/client_info', { client_id }, (s) => s.getClientInfo('1')],
    ['get/get_custom_client_fields', {}, (s) => s.getCustomFields()],
    ['get/login_client_manage', { cid: '1' }, (s) => s.getLoginSetting('1')],
    [
      'set/login_client_manage',
      { cid: '1', email: 'a@b.co', password: false },
      (s) => s.saveLoginSetting(LOGIN, '1'),
    ],
    ['set/login_client_manage', SAVED_LOGIN, (s) => s.saveLoginSetting({ ...LOGIN, isSetLogin: true }, '1')],
    [
      'get/login_client_manage_mail_body',
      { cid: '1', email: 'e', password: 'p' },
      (s) => s.getLoginMail('1', 'e', 'p'),
    ],
    ['set/send_activation_email', { client_id }, (s) => s.sendActivationEmail('1')],
    [
      'set/restore_password',
      { email: 'e', mode: 'clients', pt_id: '9' },
      (s) => s.sendResetPasswordEmail('e', '9'),
    ],
    ['get/get_list_family_accounts', { client_id }, (s) => s.getFamilyAccounts('1')],
    ['set/add_family_account', ANY, (s) => s.saveFamilyAccount(ANY)],
    ['delete/delete_family_account', { delete_id: '2' }, (s) => s.deleteFamilyAccount('2')],
    ['get/get_client_notes', { client_id }, (s) => s.getNotes('1')],
    ['set/client_note', { client_id, note_body: 'n' }, (s) => s.saveNote({ note_body: 'n' }, '1')],
    [
      'set/client_note',
      { client_id, note_body: 'n', note_id: '4' },
      (s) => s.saveNote({ id: '4', note_body: 'n' }, '1'),
    ],
    ['delete/client_note', { delete_id: '4' }, (s) => s.deleteNote('4')],
    ['set/client_note_undo_deletion', { note_id: '4', client_id }, (s) => s.undoNote('4', '1')],
    ['get/client_events_upcoming', { client_id, page: 2 }, (s) => s.getUpcomingEvents('1', 2)],
    ['get/client_events_past', { client_id, page: 2 }, (s) => s.getPastEvents('1', 2)],
  ])('sends %s %j', (path, fields, call) => {
    // `toEqual` ignores keys that are undefined, so the note rows needn't list the `created_date`
    // that `saveNote` includes without a value.
    expect(sentBy(ClientRecordService, call)).toEqual([path, fields]);
  });
});
