import { Injectable } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { payloadOf } from '@core/data/read-reply';
import type { Reply } from '@core/data/reply';
import { readRecord } from '@core/records/read-record';

/** The default for whether clients are notified of a new booking. */
export class NotifyClientsModel {
  static readonly CODE = 'notify_clients';

  declare readonly email: boolean;
  declare readonly sms: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['email', 'sms'] });
  }
}

interface Answer {
  readonly result?: object;
}

/** Loads and saves whether clients are notified of new bookings. Both use the same request code. */
@Injectable({ providedIn: 'root' })
export class NotifyClientsService extends BaseDataService {
  async getNotifyClients(): Promise<NotifyClientsModel> {
    const { result } = payloadOf<Answer>(await lastValueFrom(this.ask(NotifyClientsModel.CODE)));
    return new NotifyClientsModel(result);
  }

  setNotifyClients({ email, sms }: NotifyClientsModel): Observable<Reply> {
    return this.hapiSet(NotifyClientsModel.CODE, { sms, email, action: 'edit' });
  }

  /** Uses the cached settings if they are fresh. */
  async getAll(): Promise<NotifyClientsModel> {
    const known = await this.getStorageData<Answer>(
      NotifyClientsModel.CODE,
      AppConstants.TIME_REFRESH_30MINS,
    );
    return new NotifyClientsModel(known?.result);
  }

  refreshStorage(): Promise<void> {
    return this.refreshStorageTime(NotifyClientsModel.CODE);
  }

  protected override ask(code: string): Observable<Reply> {
    return this.hapiSet(code, { action: 'get' });
  }
}
