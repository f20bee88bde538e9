/*
 * Tests expenses, recurring expenses and their categories through requests to a running service,
 * as a signed-in owner or as trainers with limited rights. The tests share one service, one
 * category and a clock that they can move, and they leave records behind. So they search for a
 * description or supplier of their own, such as "lease", to see just their rows. A test that moves
 * the clock has to set it back, as the others count on 10 March 2026.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

interface Row {
  readonly id: string;
  readonly date: string;
  readonly amount: number;
  readonly category_id: string;
  readonly description: string;
  /**
   * Sent for a series in the upcoming list, not for a single expense.
   */
  readonly next_date?: string;
}

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let category_id: string;
/**
 * Months count from 0, so this is 10 March 2026, a Tuesday, at 8:00.
 */
let now = new Date(2026, 2, 10, 8);

before(async () => {
  // The service asks for the time through this function, so assigning `now` moves its clock too.
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  category_id = (await owner.set('expense_categories', { action: 'get' })).result[0].id;
});
after(() => service.close());

/**
 * The given fields come last and replace the defaults. An edit sends the defaults as well, so
 * leaving out `trainer_id` clears it.
 */
const save = (fields: object) =>
  owner.set('expenses', { date: '2026-03-10', trainer_id: null, category_id, amount: 96, ...fields });
const repeating = (description: string, fields: object) =>
  save({ description, 'is-recurring': true, is_unlimited_expense: true, frequency: '1', ...fields });

/**
 * The high limit keeps paging from cutting off rows that a test counts.
 */
const rows = (search: string, fields: object = {}): Promise<Row[]> =>
  owner.get('expenses', { search, limit: 1000, ...fields });
const upcoming = async (search: string): Promise<Row | undefined> =>
  (await rows(search, { mode: 'upcoming' }))[0];
/**
 * The list is newest first, so this turns it round to read from the first due date on.
 */
const days = async (search: string) => (await rows(search)).map(({ date }) => date).reverse();

describe('expenses', () => {
  it('are listed newest first, and found by any text in their row', async () => {
    const trainer_id = (await owner.get('trainers'))[0].id;
    const { success: id } = await save({ trainer_id, amount: '1,234.50', supplier: 'Bright & Co' });
    // The amount is searched as the price on display, with its currency sign and thousands
    // separator.
    const [found] = await rows('$1,234.5');
    assert.deepEqual(found, {
      id,
      date: '2026-03-10',
      trainer_id,
      category_id,
      amount: 1234.5,
      supplier: 'Bright & Co',
      description: '',
      repeat_type: '',
      frequency: '',
      repeat_on: '',
      repeat_end: null,
    });
    // An edit is answered without an id, unlike a new expense.
    assert.deepEqual(await save({ id, amount: 5, supplier: 'Someone Else' }), { success: true });
    assert.equal((await rows('someone else'))[0]?.amount, 5);
    const all = await rows('');
    // ISO days sort correctly as text. The sort is stable, so rows of the same day can't cause a
    // difference.
    assert.deepEqual(
      all.map(({ date }) => date),
      all.map(({ date }) => date).toSorted((a, b) => b.localeCompare(a)),
    );
    // The last day is included.
    const past = await rows('', { filter_to: '2026-03-10' });
    assert.equal(past.length, all.filter(({ date }) => date <= '2026-03-10').length);
    assert.deepEqual(await rows('', { id }), await rows('someone else'));
    await owner.remove('expenses', Number(id));
    assert.deepEqual(await rows('someone else'), []);
    assert.ok((await owner.ask('get', 'expenses', { id })).error);
  });

  it('need an amount, a category and a valid date', async () => {
    const cases = [
      { amount: 0 },
      { amount: '' },
      { amount: -5 },
      { category_id: null },
      { date: '31/03/2026' },
    ];
    // The last two are ids that don't fit: an unknown category, and a category's id given as a
    // trainer. The message names the case that failed.
    for (const fields of [...cases, { category_id: '1' }, { trainer_id: category_id }])
      assert.ok((await save(fields)).error, JSON.stringify(fields));
    // It would end the day before its start on 10 March. The end date counts because the expense
    // isn't marked as unlimited.
    const ended = { 'is-recurring': 1, repeatype: 'daily', end_date: '2026-03-09' };
    assert.ok((await save(ended)).error);
  });

  it('can only be read with the right to manage finances', async () => {
    // The right to clients' finances doesn't open expenses, but the settings right is enough to
    // list categories.
    const staff = await trainerWith(service.visitor, ['CLIENTS_FINANCE', 'SETTINGS']);
    assert.ok((await staff.ask('get', 'expenses', {})).error);
    assert.ok((await staff.set('expense_categories', { action: 'get' })).result.length > 0);
    const bookkeeper = await trainerWith(service.visitor, ['FINANCES']);
    assert.ok((await bookkeeper.get('expenses')).length > 0);
    // Reading categories comes with the finance right, renaming them doesn't.
    assert.ok((await bookkeeper.set('expense_categories', { action: 'edit', name: 'Fun' })).error);
  });
});

describe('recurring expenses', () => {
  it('have an expense for each due date', async () => {
    // February falls back to its last day, but March returns to the 31st: the wanted day is kept,
    // not the last one used.
    await repeating('Loan', { date: '2026-01-31', repeatype: 'monthly', repeat_on: '31' });
    assert.deepEqual((await days('loan')).slice(0, 4), [
      '2026-01-31',
      '2026-02-28',
      '2026-03-31',
      '2026-04-30',
    ]);
    // In a weekly series, `repeat_on` isn't a weekday but the day of the month.
    await repeating('Towels', { date: '2026-03-24', repeatype: 'weekly', frequency: 2, repeat_on: '3' });
    // Without `repeat_days`, the start's weekday counts: 24 March is a Tuesday, and every second
    // one follows.
    assert.deepEqual((await days('towels')).slice(0, 3), ['2026-03-24', '2026-04-07', '2026-04-21']);
    await repeating('Ads', {
      repeatype: 'weekly',
      repeat_days: [2, 4],
      end_date: '2026-03-19',
      is_unlimited_expense: false,
    });
    // Days 2 and 4 are Tuesday and Thursday. The end date itself is still a due date.
    assert.deepEqual(await days('ads'), ['2026-03-10', '2026-03-12', '2026-03-17', '2026-03-19']);
    const { id, description, ...series } = (await upcoming('ads')) ?? {};
    assert.ok(id && description);
    // `date` is the start of the series. The next date is 12 March, as today's expense already
    // counts as spent.
    assert.deepEqual(series, {
      date: '2026-03-10',
      trainer_id: null,
      category_id,
      amount: 96,
      supplier: '',
      repeat_type: '7',
      frequency: '1',
      repeat_on: '2,4',
      repeat_end: '2026-03-19',
      next_date: '2026-03-12',
    });
  });

  it('can be changed and removed without affecting past expenses', async () => {
    await repeating('Lease', { date: '2026-01-05', repeatype: 'monthly', repeat_on: '5' });
    const amounts = async () => (await rows('lease')).reverse().map(({ amount }) => amount);
    const june = (await rows('lease')).find(({ date }) => date === '2026-06-05');
    // Gives June an amount of its own, which later changes to the series must not overwrite.
    await save({ id: june?.id, date: '2026-06-05', amount: 50, description: 'Lease' });
    const { id } = (await upcoming('lease')) ?? {};
    await save({ id, date: '2026-01-05', amount: 96, description: 'Lease of the hall' });
    // These are April to July. The amount sent equals the series' own, so just the description
    // changes and June keeps its 50.
    assert.deepEqual((await amounts()).slice(3, 7), [96, 96, 50, 96]);
    await save({ id, date: '2026-01-05', amount: 120, description: 'Lease' });
    // January to March are past and keep 96. April, May and July follow the series to 120, while
    // June stays at 50.
    assert.deepEqual((await amounts()).slice(0, 7), [96, 96, 96, 120, 120, 50, 120]);

    const april = (await rows('lease')).find(({ date }) => date === '2026-04-05');
    await owner.remove('expenses', april?.id);
    assert.equal((await upcoming('lease'))?.next_date, '2026-05-05');
    await save({ id, date: '2026-05-20', amount: 120, description: 'Lease' });
    // A later start replaces the upcoming expenses: the first is on the new start, 20 May, and
    // then the 5th of the month applies again.
    assert.deepEqual((await days('lease')).slice(2, 5), ['2026-03-05', '2026-05-20', '2026-06-05']);
    await save({ id, date: '2026-03-10', amount: 120, description: 'Lease' });
    // A start of today adds an expense for today, as the series has none yet, and April returns.
    assert.deepEqual((await days('lease')).slice(2, 5), ['2026-03-05', '2026-03-10', '2026-04-05']);

    await owner.remove('expenses', id);
    // Removing the series takes its upcoming expenses with it. Today's stays, like past ones.
    assert.deepEqual(await days('lease'), ['2026-01-05', '2026-02-05', '2026-03-05', '2026-03-10']);
    assert.equal(await upcoming('lease'), undefined);
  });

  it('show their next due date even if it is years ahead', async () => {
    await repeating('Licence', { repeatype: 'yearly', frequency: 3 });
    // On 10 March 2029 that day's expense is no longer upcoming, so the daily run must already
    // have created the one for 2032.
    for (const next of ['2029-03-10', '2032-03-10']) {
      assert.equal((await upcoming('licence'))?.next_date, next);
      now = new Date(`${next}T08:00`);
    }
    now = new Date(2026, 2, 10, 8);
  });

  it('without an end date are extended every day', async () => {
    await repeating('Papers', { repeatype: 'daily' });
    // Daily expenses reach one year ahead, and three days later the last one is three days later
    // too.
    assert.equal((await days('papers')).at(-1), '2027-03-10');
    now = new Date(2026, 2, 13, 8);
    assert.equal((await days('papers')).at(-1), '2027-03-13');
    assert.equal((await upcoming('papers'))?.next_date, '2026-03-14');
    now = new Date(2026, 2, 10, 8);
  });
});

it('expense categories can be added, renamed and removed, but stay on their expenses', async () => {
  const change = (fields: object) => owner.set('expense_categories', fields);
  const { result: id } = await change({ action: 'edit', id: null, name: 'Flowers' });
  assert.deepEqual(await change({ action: 'edit', id, name: 'Plants' }), { success: true, result: true });
  await save({ category_id: id, description: 'Fern' });
  assert.equal((await rows('plants'))[0]?.description, 'Fern');
  assert.deepEqual(await change({ action: 'delete', ids: [id] }), { result: true });
  const categories: { id: string }[] = (await change({ action: 'get' })).result;
  const uses = { expenses: 1 };
  // The removed category is still listed, marked as removed, with the one expense that uses it.
  assert.deepEqual(
    categories.find((one) => one.id === id),
    { id, name: 'Plants', is_removed: 1, uses },
  );
  assert.equal((await rows('plants'))[0]?.category_id, id);
  // Adding the name again brings back the old category instead of creating a second one.
  assert.equal((await change({ action: 'edit', id: null, name: 'Plants' })).result, id);
});
