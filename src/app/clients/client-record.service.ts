/*
 * Turns calls from the client pages into server requests, giving the fields the names that the
 * server expects. Methods pick a request name from the client model and pass it with the fields to
 * the inherited get, set or delete helper. The service keeps no state of its own, so calls don't
 * depend on each other here; callers that need an order, such as saving a client before its
 * billing address, must see to it themselves.
 */
import { Injectable } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import type { ServerRecord } from '@core/data/reply';
import { ClientModel as Client } from '@core/people/client.model';

export interface ClientLoginSetting {
  readonly email: string;
  /**
   * Decides whether the flags and the password below are sent at all.
   */
  readonly isSetLogin?: boolean;
  readonly is_view_email?: boolean;
  readonly suspend_access?: boolean;
  readonly password?: string;
}

interface ClientNote {
  readonly id?: string;
  readonly note_body?: string;
  readonly created_date?: string;
}

/** Requests of the client pages. They return the raw reply, for `payloadOf` or `runWrite`. */
@Injectable({ providedIn: 'root' })
export class ClientRecordService extends BaseDataService {
  /**
   * Picks the five fields by name, so a caller can pass a whole client without its other fields
   * being sent.
   */
  readonly saveExtendFields = (
    client: Pick<Client, 'goals' | 'injuries' | 'medical_conditions' | 'plan' | 'nutrition'>,
    client_id: string,
  ) => {
    const { goals, injuries, medical_conditions, plan, nutrition } = client;
    const fields = { goals, injuries, medical_conditions, plan, nutrition, client_id };
    return this.hapiSet(Client.SET_EXTEND_FIELDS_REQUEST, fields);
  };
  /**
   * Sends the object unchanged, so the caller has to include the client's id in it, as the details
   * form does with `cid`.
   */
  readonly saveBilling = (billing: object) => this.hapiSet(Client.BILLING_ADDRESS_REQUEST, billing);
  readonly getClientInfo = (client_id: string) => this.hapiGet(Client.GET_CLIENT_INFO_REQUEST, { client_id });
  readonly getCustomFields = () => this.hapiGet(Client.GET_CUSTOM_FIELDS_REQUEST);

  // Login and emails
  readonly getLoginSetting = (cid: string) => this.hapiGet(Client.LOGIN_MANAGE_REQUEST, { cid });
  readonly saveLoginSetting = (setting: ClientLoginSetting, cid: string) => {
    const { email, isSetLogin, is_view_email, suspend_access, password } = setting;
    // An empty password is left out, so the request carries no `password` key rather than an empty
    // one.
    const login = { email_details: is_view_email, suspend_access, ...(password && { password }) };
    // With `isSetLogin` true and a password of "x", the flags and "x" are sent. Otherwise the
    // request has just `cid`, `email` and `password: false`, even if a password was given.
    const fields = { cid, email, ...(isSetLogin ? login : { password: false }) };
    return this.hapiSet(Client.LOGIN_MANAGE_REQUEST, fields);
  };
  readonly getLoginMail = (cid: string, email: string, password: string) =>
    this.hapiGet(Client.GET_LOGIN_MAIL_REQUEST, { cid, password, email });
  readonly sendActivationEmail = (client_id: string) =>
    this.hapiSet(Client.SEND_ACTIVATION_EMAIL, { client_id });
  /**
   * Finds the account by email and not by client id; `mode` is fixed, as this service deals with
   * clients alone.
   */
  readonly sendResetPasswordEmail = (email: string, pt_id: string) =>
    this.hapiSet(Client.SEND_PASSWORD_RESET_EMAIL, { email, mode: 'clients', pt_id });

  // Family accounts
  readonly getFamilyAccounts = (client_id: string) =>
    this.hapiGet(Client.GET_FAMILY_ACCOUNTS_REQUEST, { client_id });
  readonly saveFamilyAccount = (member: object) => this.hapiSet(Client.SET_FAMILY_ACCOUNT_REQUEST, member);
  readonly deleteFamilyAccount = (id: string, owed?: ServerRecord) =>
    this.hapiDelete(Client.DELETE_FAMILY_ACCOUNT_REQUEST, id, owed);

  // Notes
  readonly getNotes = (client_id: string) => this.hapiGet(Client.GET_NOTES_REQUEST, { client_id });
  /**
   * One request both adds and edits. A note with the id "4" is sent with `note_id: "4"`; a note
   * without an id has no such key and is a new one.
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
  /**
   * Uses the same request name as `saveNote`; the delete helper is what sets the two apart.
   */
  readonly deleteNote = (id: string) => this.hapiDelete(Client.NOTE_REQUEST, id);
  readonly undoNote = (note_id: string, client_id: string) =>
    this.hapiSet(Client.UNDO_NOTE_REQUEST, { note_id, client_id });

  // Bookings
  readonly getUpcomingEvents = (client_id: string, page: number) =>
    this.hapiGet(Client.UPCOMING_EVENTS_REQUEST, { client_id, page });
  readonly getPastEvents = (client_id: string, page: number) =>
    this.hapiGet(Client.PAST_EVENTS_REQUEST, { client_id, page });
}
