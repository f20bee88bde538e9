/*
 * Serves the figures, the revenue chart and the reminders of the dashboard. `revenue` adds up
 * payments by month, and both the summary and the chart read from it, so they agree on the current
 * month. Figures about money and clients depend on the user's permissions, which are checked here
 * because the codes themselves ask for none.
 */
import { startOfMonth, subMonths } from 'date-fns';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { addMoney, formatMoney } from '../../src/app/core/records/money.ts';
import { clientsFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { kind } from '../core/kind.ts';
import { recordFor, visibleRecords, writesTo } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { parseDay } from '../core/terms.ts';
import { flag, idOf, pageOf, text } from '../core/values.ts';
import { byDate, events } from '../events/event-record.ts';
import { calendarOf } from '../events/event-rights.ts';
import { recordVisibilityTest } from '../finances/account-of.ts';
import { balances } from '../finances/balances.ts';
import { moneyText, movesIn, payments } from '../finances/ledger.ts';
import { SEES_ALL_MONEY } from '../finances/rights.ts';

/**
 * Refuses a reminder whose text is empty once `text` has read it, so nothing is saved without a
 * description.
 */
function reminderText(value: unknown): string {
  const description = text(value);
  if (!description) throw refuse('Please enter a text.');
  return description;
}

/** Reminders about a client are created on the client's page. Editing one here keeps its client. */
export const reminders = kind(
  'reminder',
  { date: parseDay, description: reminderText, is_starred: flag },
  () => ({
    client_id: null as string | null,
  }),
);

/**
 * Includes the current month.
 */
const MONTHS = 12;

/** Payments received from clients that the signed-in user can see, by month, latest first. */
function revenue(context: Context): Readonly<Record<string, number>> {
  const moves = movesIn(payments(context).where(recordVisibilityTest(context)));
  // The first seven characters of a date are its year and month, as in "2026-03".
  const paid = Map.groupBy(moves, ({ date }) => date.slice(0, 7));
  // Builds the list from the calendar, not from the payments, so a month without any still
  // appears. In March 2026 it runs from "2026-03" back to "2025-04".
  const months = Array.from({ length: MONTHS }, (_, ago) => {
    const month = timeOf(subMonths(startOfMonth(context.now), ago)).slice(0, 7);
    return [month, addMoney(...(paid.get(month) ?? []).map(({ amount }) => amount))];
  });
  // Keys such as "2026-03" keep the order in which they were added, so the latest month stays
  // first.
  return Object.fromEntries(months);
}

function summary(context: Context): object {
  // Has the same form as the keys of `revenue`, where it is the first one, and also serves as the
  // prefix for this month's bookings.
  const month = timeOf(context.now).slice(0, 7);
  const isIn = calendarOf(context);
  const clients = clientsFor(context);
  const count = (status: string) => clients.filter((client) => client.status === status).length;
  // A negative balance is a debt. Balances of -50 and 30 count as 50 and 0, so one client's credit
  // never reduces what another owes.
  const owing = balances(context).map(({ balance }) => Math.max(0, -balance));
  // Spreading `false` adds nothing, so without the permission these fields are absent instead of
  // zero.
  return {
    ...(context.allowed(SEES_ALL_MONEY) && {
      earned_this_month: moneyText(revenue(context)[month] ?? 0),
      total_owing_reconciled: moneyText(addMoney(...owing)),
    }),
    bookings_this_month: events(context).where(
      (event) => !event.cancelled && event.date.startsWith(month) && isIn(event),
    ).length,
    ...(context.allowed(TrainerConstants.CLIENTS_PERMISSION) && {
      clients_active: count('active'),
      clients_waiting: count('lead'),
    }),
  };
}

export const dashboard: Area = {
  codes: {
    summary: { needs: [], get: (_request, context) => summary(context) },
    dashboard_charts: {
      needs: [],
      // Without the permission the chart gets an empty object, so the field is there either way.
      get: (_request, context) => ({
        payments_recorded: context.allowed(SEES_ALL_MONEY)
          ? Object.fromEntries(
              Object.entries(revenue(context)).map(([month, sum]) => [month, formatMoney('', sum)]),
            )
          : {},
      }),
    },
    reminders: {
      needs: [],
      // A single reminder also comes in a list. `toSorted` sorts a copy and leaves the list it was
      // given as it is.
      get: (request, context) =>
        idOf(request['id'])
          ? [recordFor(context, reminders, request['id'])]
          : pageOf(visibleRecords(context, reminders).toSorted(byDate), request),
    },
    reminder: { needs: [], ...writesTo(reminders) },
  },
};
