/*
 * Ties the shared cached list to event locations: `code` and `record` name the list and its model,
 * while saving and deleting go to a separate request, `event_location`.
 */
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { CachedList } from '@core/data/cached-list';
import type { Reply } from '@core/data/reply';
import { EventLocationModel } from './event-location.model';

@Injectable({ providedIn: 'root' })
export class EventLocationService extends CachedList<EventLocationModel> {
  protected readonly code = EventLocationModel.CODE;
  protected readonly record = EventLocationModel;

  setLocation(location: EventLocationModel): Observable<Reply> {
    return this.hapiSet(EventLocationModel.EVENT_LOCATION_REQUEST, location);
  }

  deleteLocation({ id }: EventLocationModel): Observable<Reply> {
    return this.hapiDelete(EventLocationModel.EVENT_LOCATION_REQUEST, id);
  }

  /**
   * Gives '' if `getById` finds no entry, so callers can show the result unchecked.
   */
  getNameById(locations: readonly EventLocationModel[], id: string | null | undefined): string {
    return this.getById(locations, id)?.name ?? '';
  }
}
