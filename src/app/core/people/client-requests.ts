/*
 * Turns calls about clients into named get, set and delete requests, sent through the inherited
 * `hapiGet`, `hapiSet` and `hapiDelete`. Most methods only choose the request name, shape the
 * fields and hand back the reply as it comes. A few pipe it through `payloadOf`, and some of those
 * build models from the payload, so a caller has to know which kind it uses. The methods are arrow
 * functions in fields: they stay bound to their instance when passed as callbacks, but a subclass
 * can't reach them through `super`.
 */
import { map } from 'rxjs';
import { SettingsConstants } from '@core/constants/settings.constants';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { SharedDocumentModel } from './client-document.model';
import { ClientList } from './client-list';
import { ClientModel as Client } from './client.model';
import { WorkoutHistoryListModel, WorkoutHistoryRecordModel } from './client-workout-history.model';

/**
 * Named here, while the other requests take their names from `Client` or `SettingsConstants`.
 */
const QUESTIONNAIRES_FILES_REQUEST = 'waivers_questionnaires_files';

/**
 * The input of `saveLoginSetting`. Only `email` is sent in every case; `isSetLogin` decides
 * whether the fields after it count, and isn't sent itself.
 */
export interface ClientLoginSetting {
  readonly email: string;
  readonly isSetLogin?: boolean;
  readonly is_view_email?: boolean;
  readonly suspend_access?: boolean;
  readonly password?: string;
}

/**
 * The parts of a note that `saveNote` sends; other fields of the object passed in are dropped.
 */
interface ClientNote {
  readonly id?: string;
  readonly note_body?: string;
  readonly created_date?: string;
}

/** What the client's documents page shows: the files shared with all clients, and those shared with this one. */
export interface ClientSharedFiles {
  readonly shared_globally: readonly SharedDocumentModel[];
  readonly shared_individually: readonly SharedDocumentModel[];
}

/** The requests about a client. They give the reply as it comes, for `payloadOf` or `runWrite`, unless they name more. */
export abstract class ClientRequests extends ClientList {
  // The record, login and e-mails
  readonly save = (client: object) => this.hapiSet(Client.API_REQUEST, client);
  /**
   * `hapiDelete` takes the bare id and sends it as `delete_id`.
   */
  readonly delete = (id: string) => this.hapiDelete(Client.API_REQUEST, id);
  /**
   * Picks five fields by name, so changes to other fields of `client` aren't sent by this request.
   * The id comes from the argument and not from `client`, so the caller must pass the one that
   * belongs to it.
   */
  readonly saveExtendFields = (client: Client, client_id: string) => {
    const { goals, injuries, medical_conditions, plan, nutrition } = client;
    const fields = { goals, injuries, medical_conditions, plan, nutrition, client_id };
    return this.hapiSet(Client.SET_EXTEND_FIELDS_REQUEST, fields);
  };
  readonly saveBilling = (billing: object) => this.hapiSet(Client.BILLING_ADDRESS_REQUEST, billing);
  readonly getClientInfo = (client_id: string) => this.hapiGet(Client.GET_CLIENT_INFO_REQUEST, { client_id });
  readonly getCustomFields = () => this.hapiGet(Client.GET_CUSTOM_FIELDS_REQUEST);
  readonly getLoginSetting = (cid: string) => this.hapiGet(Client.LOGIN_MANAGE_REQUEST, { cid });
  /**
   * Sends the access fields only if `isSetLogin` is set. For `{ email: 'a', isSetLogin: false,
   * password: 'x' }` the fields are `cid`, `email: 'a'` and `password: false`, so the given
   * password is dropped.
   */
  readonly saveLoginSetting = (setting: ClientLoginSetting, cid: string) => {
    const { email, isSetLogin, is_view_email, suspend_access, password } = setting;
    // Spreading a falsy value adds no key, so without a password the request has no `password`
    // field at all. `is_view_email` goes out under the name `email_details`.
    const login = { email_details: is_view_email, suspend_access, ...(password && { password }) };
    // Here `password: false` is sent outright, which differs from a login without a new password,
    // where the key is absent.
    const fields = { cid, email, ...(isSetLogin ? login : { password: false }) };
    return this.hapiSet(Client.LOGIN_MANAGE_REQUEST, fields);
  };
  readonly getLoginMail = (cid: string, email: string, password: string) =>
    this.hapiGet(Client.GET_LOGIN_MAIL_REQUEST, { cid, password, email });
  readonly sendActivationEmail = (client_id: string) =>
    this.hapiSet(Client.SEND_ACTIVATION_EMAIL, { client_id });
  /**
   * Goes by the e-mail address and `pt_id` instead of a client id, with a fixed `mode`.
   */
  readonly sendResetPasswordEmail = (email: string, pt_id: string) =>
    this.hapiSet(Client.SEND_PASSWORD_RESET_EMAIL, { email, mode: 'clients', pt_id });

  // Family accounts, notes, summary and bookings
  readonly getFamilyAccounts = (client_id: string) =>
    this.hapiGet(Client.GET_FAMILY_ACCOUNTS_REQUEST, { client_id });
  readonly saveFamilyAccount = (member: object) => this.hapiSet(Client.SET_FAMILY_ACCOUNT_REQUEST, member);
  readonly deleteFamilyAccount = (id: string) => this.hapiDelete(Client.DELETE_FAMILY_ACCOUNT_REQUEST, id);
  readonly getNotes = (client_id: string) => this.hapiGet(Client.GET_NOTES_REQUEST, { client_id });
  /**
   * Serves notes with and without an id. For `{ note_body: 'Hi' }` and client '5' there is no
   * `note_id` key, while `created_date` is present but undefined.
   */
  readonly saveNote = (note: ClientNote, client_id: string) => {
    const { id, note_body, created_date } = note;
    return this.hapiSet(Client.NOTE_REQUEST, {
      client_id,
      note_body,
      created_date,
      ...(id && { note_id: id }),
    });
  };
  readonly deleteNote = (id: string) => this.hapiDelete(Client.NOTE_REQUEST, id);
  readonly undoNote = (note_id: string, client_id: string) =>
    this.hapiSet(Client.UNDO_NOTE_REQUEST, { note_id, client_id });
  /**
   * The id has to go out as `summary_client_id` here, not as `client_id` or `cid`.
   */
  readonly getSummary = (id: string) => this.hapiGet(Client.SUMMARY_REQUEST, { summary_client_id: id });
  readonly getUpcomingEvents = (client_id: string, page: number) =>
    this.hapiGet(Client.UPCOMING_EVENTS_REQUEST, { client_id, page });
  readonly getPastEvents = (client_id: string, page: number) =>
    this.hapiGet(Client.PAST_EVENTS_REQUEST, { client_id, page });

  // Messaging and notifications
  readonly getNotification = (cid: string) => this.hapiGet(Client.NOTIFICATION_REQUEST, { cid });
  readonly saveNotification = (settings: object) => this.hapiSet(Client.NOTIFICATION_REQUEST, settings);
  readonly getNotificationSettingsText = (cid: string) =>
    this.hapiGet(Client.NOTIFICATION_SETTINGS_TEXT_REQUEST, { cid });
  readonly getCommunicationPreferences = (client_id: string) =>
    this.hapiGet(Client.GET_COMMUNICATION_PREFERENCES_REQUEST, { client_id });
  readonly saveCommunicationPreferences = (preferences: object) =>
    this.hapiSet(Client.SET_COMMUNICATION_PREFERENCES_REQUEST, preferences);
  readonly getMessagingData = (client_id: string) =>
    this.hapiGet(Client.GET_MESSAGING_DATA_REQUEST, { client_id });
  readonly sendMessage = (message: object) => this.hapiSet(Client.SEND_MESSAGE_REQUEST, message);

  // Client form and files
  readonly getAswersQuestions = (cid: string) => this.hapiGet(Client.ANSWERS_QUESTIONS, { cid });
  /**
   * Reading, writing and deleting answers share one request name; only the inherited method called
   * tells them apart.
   */
  readonly setAswersQuestions = (answers: object) => this.hapiSet(Client.ANSWERS_QUESTIONS, answers);
  readonly deleteAswersQuestions = (id: string) => this.hapiDelete(Client.ANSWERS_QUESTIONS, id);
  /**
   * Unwraps the reply itself, so callers get the payload and must not call `payloadOf` on it
   * again. `getClientFiles` below gives the whole reply.
   */
  readonly getQuestionnairesFiles = (cid: string) =>
    this.hapiGet(QUESTIONNAIRES_FILES_REQUEST, { cid }).pipe(map((reply) => payloadOf(reply)));
  readonly getClientFiles = (cid: string) => this.hapiGet(Client.FILES_REQUEST, { cid });
  /**
   * `rotate` is taken from the file only for the rotate action. With another action, or none, it
   * is false whatever `file.rotate` holds, so saving a changed name doesn't send a rotation still
   * set on the model.
   */
  readonly saveClientFile = (client_id: string, file: SharedDocumentModel, action?: string) => {
    const { id: file_id, public_filename, is_shared } = file;
    const rotate = action === SharedDocumentModel.ROTATE_ACTION && file.rotate;
    return this.hapiSet(Client.FILES_REQUEST, { client_id, file_id, public_filename, is_shared, rotate });
  };
  readonly deleteClientFile = (id: string) => this.hapiDelete(Client.FILES_REQUEST, id);
  /**
   * Sends no client id, and converts the payload so that both file lists are arrays of models.
   */
  readonly getMyFiles = () =>
    this.hapiGet(Client.MY_FILES).pipe(map((reply) => toSharedFiles(payloadOf(reply))));

  // Workouts
  readonly getClientWorkouts = (client_id?: string) =>
    this.hapiGet(Client.GET_CLIENT_WORKOUTS_REQUEST, client_id ? { client_id } : {});
  readonly getClientWorkoutEmail = (client_id: string, workout_id: string) =>
    this.hapiGet(Client.GET_CLIENT_WORKOUT_EMAIL_REQUEST, { client_id, workout_id });
  readonly setWorkoutAssignsDays = (client_id: string, workout_id: string, assigned_days: unknown) =>
    this.hapiSet(Client.SET_WORKOUT_ASSIGNS_DAYS_REQUEST, { client_id, workout_id, assigned_days });
  /**
   * The history reads nest their fields under `get_params`, while `deleteRecordedHistory` sends
   * the same ids flat.
   */
  readonly getWorkoutHistoryList = (client_id: string, workout_id: string) =>
    this.hapiGet(Client.GET_WORKOUT_HISTORY_LIST_REQUEST, { get_params: { client_id, workout_id } });
  readonly getWorkoutHistoryDetails = (client_id: string, workout_id: string, date_history: string) =>
    this.hapiGet(Client.GET_WORKOUT_HISTORY_DETAILS_REQUEST, {
      get_params: { client_id, workout_id, date_history },
    });
  readonly getPreviousRecord = (client_id: string, workout_id: string) =>
    this.hapiGet(Client.GET_PREVIOUS_RECORD_REQUEST, { get_params: { client_id, workout_id } });
  /**
   * Passes an object where the other deletes pass one id, as client, workout and date together
   * name the record.
   */
  readonly deleteRecordedHistory = (client_id: string, workout_id: string, date_history: string) =>
    this.hapiDelete(Client.DELETE_WORKOUT_HISTORY_DETAILS_REQUEST, { client_id, workout_id, date_history });

  // The same from the client's own planner, which names the plan first
  readonly getClientWorkoutHistory = (workout_id: string, client_id: string) =>
    this.getWorkoutHistoryList(client_id, workout_id).pipe(
      map((reply) => new WorkoutHistoryListModel(payloadOf(reply))),
    );
  /**
   * The first two arguments are in the reverse order of `getWorkoutHistoryDetails`. Both are
   * strings, so the compiler won't notice if a caller swaps them.
   */
  readonly getClientWorkoutHistoryDetail = (workout_id: string, client_id: string, date_history: string) =>
    this.getWorkoutHistoryDetails(client_id, workout_id, date_history).pipe(
      map((reply) => new WorkoutHistoryRecordModel(payloadOf(reply))),
    );
  /**
   * Only swaps the arguments; the reply stays as it comes, unlike in the two reads above.
   */
  readonly deleteClientWorkoutHistoryDetail = (workout_id: string, client_id: string, date_history: string) =>
    this.deleteRecordedHistory(client_id, workout_id, date_history);
  /**
   * The argument is spread last, so its keys win. Passing `{ fields: ['a'] }` replaces the default
   * list instead of adding to it, and passing `mode` replaces 'pt'.
   */
  readonly getMyPTSettings = (fields: ServerRecord = {}) =>
    this.hapiGet(SettingsConstants.CLIENT_CODE, {
      mode: 'pt',
      fields: ['hide_watch_exercise_video'],
      ...fields,
    }).pipe(map((reply) => payloadOf<ServerRecord>(reply)));

  // Nutrition plans
  readonly getClientNutritions = (client_id: string) =>
    this.hapiGet(Client.GET_CLIENT_NUTRITION_PLANS_REQUEST, { client_id, offset: 0, limit: 100000 });
  readonly getClientNutritionEmailTemplate = (client_id: string) =>
    this.hapiGet(Client.GET_CLIENT_NUTRITION_PLANS_EMAIL_TEMPLATE_REQUEST, { client_id });
  readonly setNutritionAssignsDays = (client_id: string, nutrition_id: string, assigned_days: unknown) =>
    this.hapiSet(Client.SET_CLIENT_NUTRITION_PLAN_ASSIGNED_DAYS_REQUEST, {
      client_id,
      nutrition_id,
      assigned_days,
    });
  /**
   * The plan stays nested under `nutrition`, so its own keys can't overwrite `client_id`.
   */
  readonly setClientNutrition = (client_id: string, nutrition: object) =>
    this.hapiSet(Client.SET_CLIENT_NUTRITION_REQUEST, { client_id, nutrition });
  readonly sendNutritionEmailToClient = (client_id: string, nutrition_id: string, body: string) =>
    this.hapiSet(Client.SET_CLIENT_NUTRITION_PLAN_EMAIL_REQUEST, { client_id, nutrition_id, body });
  /**
   * Sends several plan ids with one `assigned_days` for all of them, where
   * `setNutritionAssignsDays` sends a single plan.
   */
  readonly setClientNutritionPlanAssigns = (
    client_id: string,
    nutrition_ids: readonly string[],
    assigned_days: unknown,
  ) =>
    this.hapiSet(Client.SET_CLIENT_NUTRITION_PLAN_ASSIGNS_REQUEST, {
      client_id,
      nutrition_ids,
      assigned_days,
    });
  readonly unassignNutrition = (client_id: string, nutrition_id: string) =>
    this.hapiSet(Client.SET_CLIENT_NUTRITION_PLAN_UNASSIGN_REQUEST, { client_id, nutrition_id });
  /** Moves a plan between the active list and the history. */
  readonly activeOrHistoryNutrition = (client_id: string, nutrition_id: string, type: string) =>
    this.hapiSet(Client.SET_CLIENT_NUTRITION_PLAN_MOVE_HISTORY_REQUEST, { client_id, nutrition_id, type });
}

/**
 * Makes sure that both lists exist, so readers of `ClientSharedFiles` can loop over them without
 * checks. Other keys of the payload are kept, but the return type doesn't show them.
 */
function toSharedFiles(payload: ServerRecord): ClientSharedFiles {
  // A missing list, or a value that isn't an array, becomes an empty list instead of an error.
  const toDocuments = (list: unknown) =>
    Array.isArray(list) ? list.map((file: object) => new SharedDocumentModel(file)) : [];
  // The spread has to come first: placed last, it would put the raw lists back over the converted
  // ones.
  return {
    ...payload,
    shared_globally: toDocuments(payload['shared_globally']),
    shared_individually: toDocuments(payload['shared_individually']),
  };
}
