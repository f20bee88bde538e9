/*
 * Tests the helper services against real DOM nodes and the real history entry; only the navigation
 * is replaced by spies. What a test changes there outlasts it, so the tests remove their elements
 * and restore the history state.
 */
import { TestBed } from '@angular/core/testing';
import { DataService } from './data.service';
import { FuncService } from './func.service';
import { NativeService } from './native.service';
import { NavParamsService } from './nav-params.service';
import { NavService } from './nav.service';

describe('utilities', () => {
  it('recognises the types of routes', () => {
    const func = TestBed.inject(FuncService);
    // `every` calls the functions without `this` and with an index and the array as further
    // arguments, so they must depend on neither.
    expect(['/tabs/dashboard/upcoming', '/tabs/bookings/my-booking'].every(func.isDashboardRoute)).toBe(true);
    expect(['/clients-events', '/tabs/bookings/classes', '', null].some(func.isDashboardRoute)).toBe(false);
    expect(['/authentication-login', '/client-signup/41'].every(func.isAuthenticateRoute)).toBe(true);
    expect(func.isAuthenticateRoute('/tabs/client-signup')).toBe(false);
  });

  it('sends the latest value to earlier and later subscribers', () => {
    // Created directly, since it isn't provided in the root injector.
    const data = new DataService();
    const seen: unknown[] = [];
    data.get('paymentOnline').subscribe((value) => seen.push(value));
    data.set('paymentOnline', 1);
    data.get('paymentOnline').subscribe((value) => seen.push(value));
    // The first subscriber gets the initial null and then 1. The second one gets only the latest
    // value, 1.
    expect(seen).toEqual([null, 1, 1]);
    data.remove('paymentOnline');
    // After `remove`, `get` creates a new stream that starts with null again.
    expect(data.get('paymentOnline').value).toBeNull();
  });

  it('builds fragments without scripts and removes elements once', () => {
    const native = TestBed.inject(NativeService);
    document.body.append(native.createFragment('<p class="ql-align-right" onclick="a()">A</p>'));
    const note = document.querySelector('.ql-align-right');
    expect([note?.outerHTML, native.hasClass(note, 'ql-align-right')]).toEqual([
      '<p class="ql-align-right">A</p>',
      true,
    ]);
    native.remove(note);
    // Removing an element that has left the document does nothing.
    native.remove(note);
    native.remove(null);
    expect([document.querySelector('.ql-align-right'), native.hasClass(null, 'note')]).toEqual([null, false]);
  });

  it('goes back, or to the start page if the app was opened here', () => {
    const nav = { back: vi.fn(), navigateRoot: vi.fn() };
    // Has to come before the first `inject`, after which providers can't be changed.
    TestBed.configureTestingModule({ providers: [{ provide: NavService, useValue: nav }] });
    const navParams = TestBed.inject(NavParamsService);
    const { state } = history;
    // The browser tab showed other websites before.
    const came = vi.spyOn(history, 'length', 'get').mockReturnValue(3);
    // Without `navigation` in the browser, `place` decides. The dialog's entry is taken off: 1 > 1
    // is false, so the start page opens.
    history.replaceState({ place: 1, isCover: true }, '');
    navParams.backRouter();
    expect([nav.back.mock.calls, nav.navigateRoot.mock.calls]).toEqual([[], [['/', { replaceUrl: true }]]]);
    // Without a dialog, 1 > 0 is true, so it goes back.
    history.replaceState({ place: 1 }, '');
    navParams.backRouter();
    expect(nav.back).toHaveBeenCalledOnce();
    came.mockRestore();
    // Puts the earlier state back, as the history is shared with later tests.
    history.replaceState(state, '');
  });
});
