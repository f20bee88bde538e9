import { Injectable } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { ClientAreaSettingsModel } from './client-area-settings.model';

/** A section of the store, with its position starting at 1. */
export interface StoreSection {
  readonly type: string;
  readonly order: number;
}

/** The client form: its questions, and whether a signature and communication preferences follow. */
export interface ClientFormSettings {
  readonly formData: readonly unknown[];
  readonly need_add_signature: 0 | 1;
  readonly need_add_communication_preferences: 0 | 1;
  readonly signature_label?: string;
}

/** Loads and saves the settings of the client area, including its store and forms. */
@Injectable({ providedIn: 'root' })
export class ClientAreaService extends BaseDataService {
  getClientAreaSettings(): Observable<Reply> {
    return this.hapiGet(ClientAreaSettingsModel.CODE);
  }

  saveClientAreaSettings(settings: object): Observable<Reply> {
    return this.hapiSet(ClientAreaSettingsModel.CODE, { ...settings });
  }

  /** Saves a single switch of the client website. */
  saveMyWebsiteSettings(name: string, value: 0 | 1): Observable<Reply> {
    return this.hapiSet(ClientAreaSettingsModel.WEBSITE_REQUEST, { [name]: value });
  }

  getStoreTypesSorting(): Observable<Reply> {
    return this.hapiGet(ClientAreaSettingsModel.SORT_STORE_TYPES);
  }

  setStoreTypesSorting(data: readonly StoreSection[]): Observable<Reply> {
    return this.hapiSet(ClientAreaSettingsModel.SORT_STORE_TYPES, { data });
  }

  getCustomSignupFields(): Observable<ServerRecord> {
    return this.hapiGet(ClientAreaSettingsModel.SIGNUP_FIELDS_REQUEST).pipe(map(payloadOf<ServerRecord>));
  }

  saveCustomSignupFields(fields: readonly string[]): Observable<Reply> {
    return this.hapiSet(ClientAreaSettingsModel.SIGNUP_FIELDS_REQUEST, { fields });
  }

  saveClientFormSettings(settings: ClientFormSettings): Observable<Reply> {
    return this.hapiSet(ClientAreaSettingsModel.CLIENT_FORM_REQUEST, {
      ...settings,
      formData: JSON.stringify(settings.formData),
    });
  }
}
