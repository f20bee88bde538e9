/*
 * Declares the state that client pages share: a list of family clients, and lists of upcoming and
 * past events with the tab chosen between them.
 */
import { signal } from '@angular/core';
import type { ClientModel } from '@core/people/client.model';
import { ListState, clientSlice, markStale } from '@core/state/slice';
import type { EventModel } from '@app/events/event.model';

class ClientEventsState {
  readonly upcoming = new ListState<EventModel>();
  readonly past = new ListState<EventModel>();
  readonly activeTab = signal<'upcoming' | 'past'>('upcoming');
}

export const clientFamily = clientSlice(() => new ListState<ClientModel>());
/**
 * The `events` handler marks both lists as stale, not just that of the active tab.
 */
export const clientEvents = clientSlice(() => new ClientEventsState(), {
  events: ({ upcoming, past }) => markStale(upcoming, past),
});
