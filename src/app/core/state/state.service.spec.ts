/*
 * Checks how long StateService keeps its slices and which of them a change makes stale. One slice
 * of the session and one of the client, each reacting to a different change, are enough to tell
 * the cases apart.
 */
import { TestBed } from '@angular/core/testing';
import { ListState, clientSlice, markStale, sessionSlice } from './slice';
import { StateService } from './state.service';

const team = sessionSlice(() => new ListState<string>(), { events: markStale });
const notes = clientSlice(() => new ListState<string>(), { money: markStale });

describe('StateService', () => {
  const all = (state: StateService) => [state.of(team), state.of(notes)];

  it('keeps a slice until another client is opened or the session ends', () => {
    const state = TestBed.inject(StateService);
    const first = all(state);
    expect(all(state)).toEqual(first);

    state.forgetClient();
    const second = all(state);
    // Compares identity, as a new empty list would equal the old one by value.
    expect(second.map((slice, at) => slice === first[at])).toEqual([true, false]);

    state.initialState();
    expect(all(state).map((slice, at) => slice === second[at])).toEqual([false, false]);
  });

  it('marks only those slices as stale that a change affects', () => {
    const state = TestBed.inject(StateService);
    const isStale = () => all(state).map((slice) => state.isStale(slice));
    // New slices have a load time of 0, so both are first made fresh.
    for (const { lastestUpdateTime } of all(state)) lastestUpdateTime.set(Date.now());
    state.markMoneyChanged();
    expect(isStale()).toEqual([false, true]);
    // The notes don't react to events; they are still stale from the money change.
    state.markEventsChanged();
    expect(isStale()).toEqual([true, true]);
  });
});
