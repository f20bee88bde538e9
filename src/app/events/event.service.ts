import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { EventConstants } from '@core/constants/event.constants';
import { BaseDataService } from '@core/data/base-data.service';
import type { Reply, ServerRecord } from '@core/data/reply';

/** The sessions and classes of the business. */
@Injectable({ providedIn: 'root' })
export class EventService extends BaseDataService {
  /** How clients may book an event or a template: `BookingRestrictions`. */
  getBookingRestrictions(params: ServerRecord): Observable<Reply> {
    return this.hapiGet(EventConstants.GET_BOOKING_RESTRICTIONS_REQUEST, params);
  }
}
