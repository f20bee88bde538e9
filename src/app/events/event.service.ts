import { Injectable } from '@angular/core';
import { BookingRequests } from './event-requests';

/** The sessions and classes of the business. */
@Injectable({ providedIn: 'root' })
export class EventService extends BookingRequests {}
