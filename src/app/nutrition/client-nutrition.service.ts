/*
 * Requests the nutrition plans of one client.
 */
import { Injectable } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import { ClientModel as Client } from '@core/people/client.model';

/** The nutrition plans of a client. */
@Injectable({ providedIn: 'root' })
export class ClientNutritionService extends BaseDataService {
  /**
   * Starts at offset 0 with a high limit in place of paging, so callers get the list in one
   * answer.
   */
  readonly getClientNutritions = (client_id: string) =>
    this.hapiGet(Client.GET_CLIENT_NUTRITION_PLANS_REQUEST, { client_id, offset: 0, limit: 100000 });
}
