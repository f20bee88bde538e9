/*
 * Checks which tiles a client sees for a given report, given settings and kind of account. A
 * helper flattens the groups to texts of label and value, so that most cases compare plain lists.
 */
import { ClientSettingsModel } from '@core/people/client-settings.model';
import { clientReport } from '@app/finances/client-report';
import { homeTiles } from './home-tiles';

/**
 * The next payment has an amount of zero and no date, so only the last payment is expected as a
 * tile.
 */
const PAID = { last_payment_amount: '120', last_payment_date: '01 Mar, 2026', next_payment_amount: '0.00' };

/**
 * A null report stands for a page that is still loading. The report is copied because the payment
 * cases pass the same object three times.
 */
const show = (sent: object | null, settings: object = {}, isSubAccount = false) =>
  homeTiles({
    report: sent && clientReport({ ...sent }, '$'),
    hidden: new ClientSettingsModel(settings),
    isSubAccount,
  })
    .flat()
    .map(({ label, value }) => (value === undefined ? label : `${label} ${value}`));

describe('homeTiles', () => {
  it.each([
    [{ amountdue: '0.00' }, ['Balanced $0.00']],
    [{ amountdue: 0 }, []],
    [{ amountdue: '45', ...PAID }, ['Last payment $120.00', 'Amount due $45.00']],
    [{ amountdue: '45', amountcredit: '20' }, ['Amount due $45.00', 'In credit $20.00']],
  ])('shows the payments in %j', (sent, tiles) => {
    // With nothing hidden, two booking tiles and three training tiles come first, so the payments
    // start at index 5.
    expect(show(sent).slice(5)).toEqual(tiles);
    expect(show(sent, { hide_payments: 1 }).slice(5)).toEqual([]);
    expect(show(sent, {}, true).slice(5)).toEqual([]);
  });

  // The unscheduled workouts are part of the upcoming ones: 3 with 1 unscheduled leaves 2, and 1
  // with 1 leaves none, so the tile turns to the unscheduled one.
  it.each([
    [{ upcoming_workout: 2 }, '2 Upcoming', ''],
    [{ upcoming_workout: 3, unscheduled_workout: 1 }, '2 Upcoming + 1 unscheduled', ''],
    [{ upcoming_workout: 1, unscheduled_workout: 1 }, '1 Unscheduled', '?tab=unscheduled'],
  ])('shows the number of scheduled workouts in %j, and opens them', (sent, text, tab) => {
    const hidden = new ClientSettingsModel({});
    const tiles = homeTiles({ report: clientReport(sent, '$'), hidden, isSubAccount: false }).flat();
    const plans = tiles.find(({ label }) => label === 'Workout Plans');
    expect(`${plans?.value} ${plans?.note}`).toBe(text);
    expect(plans?.path).toBe(`/client-workout-planner${tab}`);
  });

  it('shows no numbers until loaded, and leaves out what the business hides', () => {
    // Hides the training tiles, which leaves only the bookings to compare.
    const open = { hide_assessments: 1, hide_workout: 1, hide_nutrition: 1 };
    expect(show(null, open)).toEqual(['Sessions', 'Classes']);
    // Once loaded, a missing number counts as 0.
    expect(show({ upcoming_clases: 3 }, open)).toEqual(['Sessions 0', 'Classes 3']);
    expect(show({}, { ...open, hide_calendar: 1 })).toEqual([]);
  });
});
