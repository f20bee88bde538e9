/*
 * Checks the text that the payments and bookings cards display for given report fields. `show`
 * turns the raw fields into a report, puts it into the shared client summary, renders the card and
 * returns each cell as "value: label". The tests pick cells by position, so a figure added or
 * moved in a card changes the indexes here.
 */
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { StateService } from '@core/state/state.service';
import { clientReport } from '@app/finances/client-report';
import { clientSummary } from '@app/finances/finances.state';
import { SummaryBookings, SummaryPayments } from './summary-cards';

/** Returns each value with its label, as displayed. */
async function show(card: Type<unknown>, sent: Record<string, unknown>): Promise<string[]> {
  const summary = TestBed.inject(StateService).of(clientSummary);
  summary.report.set(clientReport(sent, '$'));
  // Without this, the card would treat the report as not loaded and render placeholders.
  summary.isInit.set(true);
  const fixture = TestBed.createComponent(card);
  await fixture.whenStable();
  const cells = [...(fixture.nativeElement as HTMLElement).querySelectorAll('dl > div')];
  return cells.map((cell) =>
    ['dd', 'dt'].map((part) => cell.querySelector(part)?.textContent.trim()).join(': '),
  );
}

describe('client summary', () => {
  it.each([
    [{ amountdue: '0.00' }, '$0.00: Balanced'],
    [{ amountdue: '130' }, '$130.00: Amount due'],
    [{ amountdue: null, amountcredit: '20' }, '$20.00: In credit'],
    [{ amountdue: '5', amountcredit: '20' }, '$5.00 $20.00: Amount due In credit'],
  ])('shows the balance %j as "%s"', async (sent, shown) => {
    // The balance is the third cell, after the total paid and the total charged.
    expect((await show(SummaryPayments, sent))[2]).toBe(shown);
  });

  it('adds up bookings as numbers, and formats dates of any type', async () => {
    // There is a text for the last booking but no last booking, so "Class" must not appear.
    const sent = {
      total_booking_sessions: '3',
      total_booking_clases: '2',
      last_booking_under_text: 'Class',
      next_booking: { date: '2026-03-05 10:00:00' },
      next_booking_under_text: 'Session',
    };
    const shown = await show(SummaryBookings, sent);
    expect(shown.slice(2, 5).map((text) => text.replace(/\s+/g, ' '))).toEqual([
      '5: Total bookings',
      '-: Last booking',
      '05, Mar 2026: Next booking Session',
    ]);
    expect((await show(SummaryBookings, { last_booking: 'Yesterday' }))[3]).toBe('Yesterday: Last booking');
  });
});
