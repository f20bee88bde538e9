import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import type { Observable } from 'rxjs';
import { StorageService } from '@core/session/storage.service';
import { SharedDocumentModel } from './client-document.model';
import { ClientModel } from './client.model';
import { ClientService } from './client.service';

type Call = (clients: ClientService) => Observable<unknown>;

const FILE = new SharedDocumentModel({ id: '8', public_filename: 'a.pdf', is_shared: 1, rotate: '90' });
const SAVED_FILE = { client_id: '1', file_id: '8', public_filename: 'a.pdf', is_shared: true };
const LOGIN = { email: 'a@b.co', is_view_email: true, suspend_access: false, password: 'x' };
const SAVED_LOGIN = { cid: '1', email: 'a@b.co', email_details: true, suspend_access: false, password: 'x' };
const ANY = { any: 'field' };
const DAY = '2024-03-05';
const [client_id, workout_id, nutrition_id, assigned_days] = ['1', '2', '2', ['3']];
const PLAN = { get_params: { client_id, workout_id } };
const RECORD = { client_id, workout_id, date_history: DAY };

/** Path, fields and call of each request. The fields of a write travel under the name of its code. */
const REQUESTS: readonly (readonly [string, object, Call])[] = [
  ['set/client', ANY, (s) => s.save(ANY)],
  ['delete/client', { delete_id: '1' }, (s) => s.delete('1')],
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
  ['get/clientsummary', { summary_client_id: '1' }, (s) => s.getSummary('1')],
  ['get/client_events_upcoming', { client_id, page: 2 }, (s) => s.getUpcomingEvents('1', 2)],
  ['get/client_events_past', { client_id, page: 2 }, (s) => s.getPastEvents('1', 2)],

  ['get/client_notification', { cid: '1' }, (s) => s.getNotification('1')],
  ['set/client_notification', ANY, (s) => s.saveNotification(ANY)],
  ['get/client_notification_settings_text', { cid: '1' }, (s) => s.getNotificationSettingsText('1')],
  ['get/get_communication_preferences', { client_id }, (s) => s.getCommunicationPreferences('1')],
  ['set/save_communication_preferences', ANY, (s) => s.saveCommunicationPreferences(ANY)],
  ['get/get_client_messaging_data', { client_id }, (s) => s.getMessagingData('1')],
  ['set/send_message_to_client', ANY, (s) => s.sendMessage(ANY)],

  ['get/answers_questions', { cid: '1' }, (s) => s.getAswersQuestions('1')],
  ['set/answers_questions', ANY, (s) => s.setAswersQuestions(ANY)],
  ['delete/answers_questions', { delete_id: '1' }, (s) => s.deleteAswersQuestions('1')],
  ['get/waivers_questionnaires_files', { cid: '1' }, (s) => s.getQuestionnairesFiles('1')],
  ['get/client_files', { cid: '1' }, (s) => s.getClientFiles('1')],
  ['set/client_files', { ...SAVED_FILE, rotate: false }, (s) => s.saveClientFile('1', FILE, 'share_action')],
  ['set/client_files', { ...SAVED_FILE, rotate: 90 }, (s) => s.saveClientFile('1', FILE, 'rotate_action')],
  ['delete/client_files', { delete_id: '8' }, (s) => s.deleteClientFile('8')],
  ['get/client_shared_files', {}, (s) => s.getMyFiles()],

  ['get/client_workouts', { client_id }, (s) => s.getClientWorkouts('1')],
  ['get/client_workouts', {}, (s) => s.getClientWorkouts()],
  ['get/client_workout_email', { client_id, workout_id }, (s) => s.getClientWorkoutEmail('1', '2')],
  [
    'set/workout_assigns_days',
    { client_id, workout_id, assigned_days },
    (s) => s.setWorkoutAssignsDays('1', '2', ['3']),
  ],
  ['get/get_workout_history_list', PLAN, (s) => s.getWorkoutHistoryList('1', '2')],
  ['get/get_workout_history_list', PLAN, (s) => s.getClientWorkoutHistory('2', '1')],
  [
    'get/get_workout_history_details',
    { get_params: RECORD },
    (s) => s.getWorkoutHistoryDetails('1', '2', DAY),
  ],
  [
    'get/get_workout_history_details',
    { get_params: RECORD },
    (s) => s.getClientWorkoutHistoryDetail('2', '1', DAY),
  ],
  ['get/get_previous_record', PLAN, (s) => s.getPreviousRecord('1', '2')],
  [
    'delete/delete_workout_history_details',
    { delete_id: RECORD },
    (s) => s.deleteRecordedHistory('1', '2', DAY),
  ],
  [
    'delete/delete_workout_history_details',
    { delete_id: RECORD },
    (s) => s.deleteClientWorkoutHistoryDetail('2', '1', DAY),
  ],
  [
    'get/client_pt_settings',
    { mode: 'other', fields: ['hide_watch_exercise_video'] },
    (s) => s.getMyPTSettings({ mode: 'other' }),
  ],

  ['get/client_nutrition_plans', { client_id, offset: 0, limit: 100000 }, (s) => s.getClientNutritions('1')],
  ['get/client_nutrition_plans_email_template', { client_id }, (s) => s.getClientNutritionEmailTemplate('1')],
  [
    'set/client_nutrition_plan_assigned_days',
    { client_id, nutrition_id, assigned_days },
    (s) => s.setNutritionAssignsDays('1', '2', ['3']),
  ],
  ['set/client_nutrition', { client_id, nutrition: ANY }, (s) => s.setClientNutrition('1', ANY)],
  [
    'set/client_nutrition_plan_email',
    { client_id, nutrition_id, body: 'b' },
    (s) => s.sendNutritionEmailToClient('1', '2', 'b'),
  ],
  [
    'set/client_nutrition_plan_assigns',
    { client_id, nutrition_ids: ['2'], assigned_days },
    (s) => s.setClientNutritionPlanAssigns('1', ['2'], ['3']),
  ],
  ['set/client_nutrition_plan_unassign', { client_id, nutrition_id }, (s) => s.unassignNutrition('1', '2')],
  [
    'set/client_nutrition_plan_move_history',
    { client_id, nutrition_id, type: 'history' },
    (s) => s.activeOrHistoryNutrition('1', '2', 'history'),
  ],

  ['get/recurring_payments', { offset: 20, limit: 20, cid: '1' }, (s) => s.getRecurringPayments('1', 20)],
  ['get/recurring_payments', { offset: 0, limit: 20 }, (s) => s.getRecurringPayments(null, 0)],
  ['set/recurring_payment', ANY, (s) => s.addRecurringPayment(ANY)],
  ['set/manage_recurring_payment', { id: '3', mode: 'delete' }, (s) => s.deleteRecurringPayment('3')],
  ['set/manage_recurring_payment', { id: '3', mode: 'cancel' }, (s) => s.cancelRecurringPayment('3')],
  ['set/manage_recurring_payment', { id: '3', mode: 'resume' }, (s) => s.resumeRecurringPayment('3')],
  [
    'set/manage_recurring_payment',
    { id: '3', mode: 'pause', set_pause_dates: false },
    (s) => s.pauseRecurringPayment('3', false, 'today', '5'),
  ],
  [
    'set/manage_recurring_payment',
    { id: '3', mode: 'pause', set_pause_dates: true, pause_from_id: 'today', pause_to_id: '5' },
    (s) => s.pauseRecurringPayment('3', true, 'today', '5'),
  ],
  [
    'set/recurring_payment_amount',
    { id: '3', payment_amount: 9.5 },
    (s) => s.saveRecurringPaymentAmount('3', 9.5),
  ],
  [
    'set/recurring_payment_category',
    { id: '3', payment_category_id: '4' },
    (s) => s.saveRecurringPaymentCategory('3', '4'),
  ],
  ['get/payments_periods_dates', { rec_payment_id: '3' }, (s) => s.getRecurringPeriods('3')],
  [
    'set/recurring_payment_list',
    { id: '3', mode: 'save', new_price: 9.5 },
    (s) => s.savePaymentPeriodAmount('3', 9.5),
  ],
  ['set/recurring_payment_list', { id: '3', mode: 'delete' }, (s) => s.deletePaymentPeriod('3')],
  ['set/recurring_payment_list', { id: '3', mode: 'undelete' }, (s) => s.resumePaymentPeriod('3')],
  ['set/retry_charge', { item_id: '3' }, (s) => s.retryPaymentPeriod('3')],
  ['get/past_clientpay_payments', { cid: '1', offset: 20, limit: 20 }, (s) => s.getPastPayments('1', 20)],
  ['get/client_recurring_payments', ANY, (s) => s.getClientRecurringPayments(ANY)],
  ['get/client_payments_types', { offset: 0, limit: 20, cid: '' }, (s) => s.getClientPaymentTypes()],
  ['get/payment_online', {}, (s) => s.getPaymentOnline()],
  ['get/client_load_paymethods', {}, (s) => s.getPaymentMethods()],
  ['set/save_client_payment', ANY, (s) => s.saveClientPayment(ANY)],
];

describe('Requests about clients', () => {
  it.each(REQUESTS)('%s %j', (path, fields, call) => {
    TestBed.configureTestingModule({ providers: [provideHttpClientTesting()] });
    TestBed.inject(StorageService).setToken('t');
    call(TestBed.inject(ClientService)).subscribe();
    const { request } = TestBed.inject(HttpTestingController).expectOne(({ url }) =>
      url.endsWith(`/data/${path}/`),
    );
    const [verb, code] = path.split('/');
    const expected = verb === 'set' ? { [code]: fields } : fields;
    expect(JSON.parse(request.body)).toEqual({ token: 't', ...expected });
  });
});
