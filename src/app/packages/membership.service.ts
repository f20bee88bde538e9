import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import type { Reply } from '@core/data/reply';

/** The memberships that the business sells. */
@Injectable({ providedIn: 'root' })
export class MembershipService extends BaseDataService {
  getAllServices(): Observable<Reply> {
    return this.hapiGet('services_memberships', { all_items: 1 });
  }
}
