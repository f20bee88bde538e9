/*
 * Checks that `refetchIfNotFound` waits for the first load: with the search text "Bea" and an
 * empty list, `load` is called only after `isLoaded` turns true and a tick runs the effect.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { refetchIfNotFound } from './missing-client';

describe('refetchIfNotFound', () => {
  it('looks for a missing client once the list has loaded', () => {
    const list = {
      text: signal('Bea'),
      isEmpty: signal(true),
      isLoaded: signal(false),
      hasFailed: signal(false),
    };
    const load = vi.fn(() => Promise.resolve());
    TestBed.runInInjectionContext(() => refetchIfNotFound(list, load));
    TestBed.tick();
    expect(load).not.toHaveBeenCalled();
    list.isLoaded.set(true);
    TestBed.tick();
    expect(load).toHaveBeenCalledOnce();
  });
});
