/*
 * Renders the retry rows from fake lists whose signals the test can change, and checks the
 * wording, the grouping by reason and which lists a tap loads again.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { RetryComponent } from './retry.component';

const listed = (name: string, refusal = '', hasFailed = true) => ({
  name,
  hasFailed: signal(hasFailed),
  refusal: signal(refusal),
  load: vi.fn(),
});

describe('RetryComponent', () => {
  it('groups lists that failed for the same reason, and reloads only those', async () => {
    const closed = 'Closed for today.';
    const [trainers, clients, event] = [listed('trainers'), listed('clients'), listed('event', closed)];
    const page = TestBed.createComponent(RetryComponent);
    // The event stands between the two lists that share a reason, so grouping can't depend on
    // their being neighbours. The locations haven't failed and must be absent.
    page.componentRef.setInput('lists', [trainers, event, clients, listed('locations', '', false)]);
    await page.whenStable();
    const element = page.nativeElement as HTMLElement;
    const rows = () => [...element.querySelectorAll('span')].map((row) => row.textContent.trim());
    expect(rows()).toEqual([
      'Unable to load the trainers and clients.',
      'Unable to load the event. Closed for today.',
    ]);
    // Finds the first button, which belongs to the row of trainers and clients, so the event's
    // count stays 0.
    element.querySelector('button')?.click();
    expect([trainers, clients, event].map(({ load }) => load.mock.calls.length)).toEqual([1, 1, 0]);
    trainers.hasFailed.set(false);
    await page.whenStable();
    expect(rows()).toContain('Unable to load the clients.');
  });
});
