import { Injectable } from '@angular/core';
import { CachedList } from '@core/data/cached-list';
import { EventLocationModel } from './event-location.model';

/** Where events are held. */
@Injectable({ providedIn: 'root' })
export class EventLocationService extends CachedList<EventLocationModel> {
  protected readonly code = EventLocationModel.CODE;
  protected readonly record = EventLocationModel;

  getNameById(locations: readonly EventLocationModel[], id: string | null | undefined): string {
    return this.getById(locations, id)?.name ?? '';
  }
}
