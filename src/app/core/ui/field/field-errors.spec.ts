/*
 * Tests `FieldErrors` in both modes: marks set by hand, and marks found by a function that reads a
 * signal. The toast service is replaced by a mock, so the tests can check which message is shown.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ToastService } from '@core/feedback/toast.service';
import { FieldErrors } from './field-errors';

describe('FieldErrors', () => {
  const danger = vi.fn();
  // `FieldErrors` calls `inject` while it is constructed, hence the injection context. The mock is
  // shared by the tests, so its calls are cleared first.
  const make = <N extends string>(wrong?: () => Readonly<Record<N, boolean | string>>) => {
    danger.mockClear();
    TestBed.configureTestingModule({ providers: [{ provide: ToastService, useValue: { danger } }] });
    return TestBed.runInInjectionContext(() => new FieldErrors<N>(wrong));
  };

  it('shows all errors at once, without repeating a text', () => {
    const errors = make<'first' | 'last' | 'email' | 'phone'>();
    expect(errors.text).toBe('');
    errors.mark('phone');
    expect(errors.text).toBe('Please enter all required fields');
    expect(errors.require({ first: ' ', last: null, email: 'x' }, ['first', 'last', 'email'], 'Name?')).toBe(
      false,
    );
    errors.mark('email', 'Email is invalid');
    // "Name?" was marked twice but appears once, and the phone's empty text is dropped as other
    // texts exist.
    expect(errors.text).toBe('Name?<br/>Email is invalid');
    errors.clear('email');
    expect([errors.text, errors.has('email'), errors.has('first')]).toEqual(['Name?', false, true]);
  });

  it('removes a mark once its field is valid, and shows only current errors', () => {
    const email = signal('x');
    const errors = make(() => ({ email: email() === 'x' && 'Email is invalid', name: !email() }));
    expect([errors.has('email'), errors.check(), errors.has('email')]).toEqual([false, false, true]);
    expect(danger).toHaveBeenCalledExactlyOnceWith('Email is invalid');
    email.set('');
    // The email mark is still stored, but its error is now false. The name is invalid but stays
    // unmarked until the next `check`.
    expect([errors.has('email'), errors.has('name')]).toEqual([false, false]);
    expect([errors.check(), errors.text]).toEqual([false, 'Please enter all required fields']);
  });
});
