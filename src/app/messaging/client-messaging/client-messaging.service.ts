/*
 * Makes the messaging requests for one client and returns the replies as they come, so callers
 * have to unpack them. The client's id is sent as client_id in some requests and as cid in others.
 */
import { Injectable } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import { ClientModel as Client } from '@core/people/client.model';
import type { ReminderHours } from './reminders';

/** A client's reminders and communication preferences, and whether text messages can be sent. */
@Injectable({ providedIn: 'root' })
export class ClientMessagingService extends BaseDataService {
  readonly getMessagingData = (client_id: string) =>
    this.hapiGet(Client.GET_MESSAGING_DATA_REQUEST, { client_id });
  readonly getNotification = (cid: string) => this.hapiGet(Client.NOTIFICATION_REQUEST, { cid });
  readonly getNotificationSettingsText = (cid: string) =>
    this.hapiGet(Client.NOTIFICATION_SETTINGS_TEXT_REQUEST, { cid });
  /**
   * Writes with the same request constant that getNotification reads with. The hours are spread
   * next to cid, so each reminder key is a field of its own.
   */
  readonly saveNotification = (cid: string, hours: ReminderHours) =>
    this.hapiSet(Client.NOTIFICATION_REQUEST, { cid, ...hours });
  readonly getCommunicationPreferences = (client_id: string) =>
    this.hapiGet(Client.GET_COMMUNICATION_PREFERENCES_REQUEST, { client_id });
}
