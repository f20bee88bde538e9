/*
 * Checks which path and fields the service's call produces.
 */
import type { Observable } from 'rxjs';
import { sentBy } from '@core/data/sent-by';
import { ClientNutritionService } from './client-nutrition.service';

const client_id = '1';

describe('ClientNutritionService', () => {
  // Each row holds a path, its fields and the call; a new request needs one more row.
  it.each<[string, object, (service: ClientNutritionService) => Observable<unknown>]>([
    [
      'get/client_nutrition_plans',
      { client_id, offset: 0, limit: 100000 },
      (s) => s.getClientNutritions('1'),
    ],
  ])('sends %s %j', (path, fields, call) => {
    expect(sentBy(ClientNutritionService, call)).toEqual([path, fields]);
  });
});
