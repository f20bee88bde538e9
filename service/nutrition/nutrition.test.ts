/*
 * Runs a whole service and sends it requests as an owner and as a client, and also calls the
 * functions that merge plan changes directly. The tests share that service, its stored plans and a
 * clock that they set through a variable. Those about a client's plans build on each other: days
 * that one test assigns, moves or removes are expected by later ones, so their order matters.
 * Clients collect days from several plans, which is why most checks first filter them by plan
 * name.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { pagesOf } from '../testing/pdf.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';
import { foodLibrary } from './food-library.ts';
import { hasChange, withChange } from './plan-change.ts';

interface Unit {
  readonly id: string;
  readonly nutrition_weight_unit_name: string;
}
/**
 * A day in a client's list. Requests about it send its id as nutrition_id, usually together with
 * nutrition_assign_id, which tells the assignments of a plan apart.
 */
interface Day {
  readonly id: string;
  readonly name: string;
  readonly assigned_date: string | null;
  readonly nutrition_assign_id: string;
  readonly is_recurring: number;
}

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let clientId: string;
let otherId: string;
/**
 * Months count from zero, so this is 10 March 2026, a Tuesday, at eight in the morning. Expected
 * dates and weekdays below depend on it.
 */
let today = new Date(2026, 2, 10, 8);

before(async () => {
  // The clock is passed as a function, so that a later assignment to today takes effect in the
  // running service.
  service = await openService({ now: () => today });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  clientId = (await client.get('user_logined')).client_id;
  // Two clients who have no plans yet.
  const clients: readonly { id: string }[] = await owner.get('clients');
  // Promise.all keeps the order of the clients, so the days at an index belong to the client at
  // the same index.
  const days = await Promise.all(clients.map(({ id }) => daysOf(id)));
  const [free] = clients.filter(({ id }, at) => id !== clientId && !days[at]?.length);
  otherId = free?.id ?? '';
});
after(() => service.close());

/**
 * Takes the first result, which relies on names that begin with the search being sorted before the
 * others.
 */
const food = async (search: string) => (await owner.get('food_items', { search }))[0];

/**
 * Units are looked up by name because their ids are only generated when the library is stored.
 */
const unitOf = ({ details }: { details: { weight_unit: Unit[] } }, name: string) =>
  details.weight_unit.find((unit) => unit.nutrition_weight_unit_name === name)?.id;

/**
 * The limit is high enough to get all days at once, including those of a series that continues for
 * a year.
 */
const daysOf = (client_id: string): Promise<readonly Day[]> =>
  owner.get('client_nutrition_plans', { client_id, offset: 0, limit: 100000 });

describe('foods', () => {
  it('have plausible nutrients', () => {
    // A set drops duplicates, so equal sizes mean that no two foods share a name.
    assert.equal(new Set(foodLibrary.map(({ name }) => name)).size, foodLibrary.length);
    for (const { name, nutrients, units } of foodLibrary) {
      const { energy, protein, carbohydrates, carbohydrates_sugar, fat, fat_saturated, sodium } = nutrients;
      // The values are for 100 grams of food, so these parts can't weigh more together. Half a
      // gram is tolerated.
      assert.ok(protein + carbohydrates + fat + sodium <= 100.5, name);
      assert.ok(carbohydrates_sugar <= carbohydrates && fat_saturated <= fat, name);
      // Allows for fibre, which has little energy, and for alcohol and acids, which aren't listed but have some.
      const most = 4.3 * protein + 4.3 * carbohydrates + 9.1 * fat;
      // With 10 g of protein, 20 g of carbohydrates and 5 g of fat, most is 43 + 86 + 45.5 =
      // 174.5, so between about 78.5 and 254.5 kcal would pass.
      assert.ok(energy <= most + 80 && energy >= most * 0.45, `${name}: ${energy} kcal, ${most} at most`);
      assert.ok(
        units.every((unit) => unit.name && unit.gram > 0),
        name,
      );
    }
  });

  it('are found page by page, with those that begin with the search first', async () => {
    const names = async (fields: object): Promise<string[]> =>
      (await owner.get('food_items', fields)).map(({ name }: { name: string }) => name);
    // Pineapple contains the word without beginning with it, so it is found, but comes last.
    const found = await names({ search: 'apple', limit: 20, offset: 0 });
    assert.deepEqual(found, ['Apple', 'Apple juice', 'Apple purée, unsweetened', 'Pineapple']);
    // In turn, these need words in another order, a plural in the search, a plural in the library,
    // and another spelling that is replaced by the library's.
    for (const [search, name] of [
      ['grilled chicken', 'Chicken breast, grilled'],
      ['boiled eggs', 'Egg, boiled'],
      ['cherry', 'Cherries'],
      ['Greek yogurt', 'Greek yoghurt, 0% fat'],
    ] as const)
      assert.ok((await names({ search })).includes(name), search);
    // An empty search has no words to miss, so it matches every food. Forty different names on two
    // pages of twenty show that the pages don't overlap.
    const pages = [0, 20].map((offset) => names({ search: '', limit: 20, offset }));
    assert.equal(new Set((await Promise.all(pages)).flat()).size, 40);
  });

  it('can be measured in grams and units, including custom foods', async () => {
    const oats = await food('Oats, rolled');
    const berries = await food('Blueberries');
    const ball = { f_id: '', f_name: 'Ball', f_gram: 25, energy: 108 };
    const own = await owner.set('custom_food_item', ball);
    // A refused request is answered without an ingredient, so this returns undefined instead of
    // failing.
    const energy = async (id: string, amount: unknown, unit_id: unknown = 0) =>
      (await owner.get('calculated_food_item', { food_item_id: id, amount, unit_id })).ingredient?.energy;
    assert.equal(await energy(oats.id, 80), 303.2);
    assert.equal(await energy(berries.id, 1, unitOf(berries, 'cup')), 84.36);
    // The values of the ball are for 25 grams: 108 × 100 / 25 = 432.
    assert.equal(await energy(own.id, 100), 432);
    // This is above the highest amount that quantityIn accepts.
    assert.equal(await energy(oats.id, 1001), undefined);
    assert.equal(await energy(oats.id, 1, unitOf(berries, 'cup')), undefined, 'a unit of another food');
  });
});

describe('a plan of the business', () => {
  it('loads as saved, even with a food that was removed later', async () => {
    const berries = await food('Blueberries');
    const own = await owner.set('custom_food_item', { f_id: '', f_name: 'Shake', f_gram: 100, energy: 52 });
    const meal = [
      { ingredient_id: berries.id, amount: '2.5', weight_unit_id: unitOf(berries, 'cup') },
      { ingredient_id: own.id, amount: 250, weight_unit_id: 0 },
    ];
    // Amounts arrive as text or as numbers, and both must be calculated alike.
    const { nutrition_id } = await owner.set('nutrition_plan', {
      name: 'Mine',
      note: 'Daily',
      target: { energy: 2000 },
      meal: [{ name: 'Breakfast', note: 'Early', items: meal }],
    });
    // The food is removed after the plan was saved, so the plan must still find its name and
    // nutrients below.
    await owner.remove('custom_food_item', own.id);
    assert.ok(!JSON.stringify(await owner.get('custom_food_items')).includes('Shake'));
    const outdatedFood = { f_id: own.id, f_name: 'Shake', f_gram: 100, energy: 60 };
    assert.ok((await owner.set('custom_food_item', outdatedFood)).error, 'changed in another window');
    const { foods, foods_summ } = await owner.get('nutrition_plan_details', { nutrition_id });
    assert.deepEqual(
      foods[0].items.map(({ name, values }: { name: string; values: { energy: number } }) => [
        name,
        values.energy,
      ]),
      [
        ['Blueberries', 210.9],
        ['Shake', 130],
      ],
    );
    // 2.5 cups of blueberries at 84.36 kcal each are 210.9, and 250 grams of the shake at 52 per
    // 100 are 130, together 340.9.
    assert.equal(foods_summ.energy, 340.9);
    // Sends nothing but a new name, so that the meals would be lost if missing fields were saved
    // as empty.
    await owner.set('nutrition_plan', { id: nutrition_id, name: 'Renamed' });
    const after = await owner.get('nutrition_plan_details', { nutrition_id });
    assert.deepEqual(after.foods, foods, 'fields missing from the request are kept');
    const refused = await client.ask('get', 'nutrition_plan_details', { nutrition_id });
    assert.ok(refused.error, 'clients can only open their own copies');
  });
});

describe('a change for several days', () => {
  // Builds a plan from meal names, each with its foods and their amounts in grams. The order of
  // the keys becomes the order of meals and foods, which the deep comparisons below check too.
  const planOf = (meals: Readonly<Record<string, Readonly<Record<string, number>>>>) => ({
    name: 'Base',
    note: '',
    target: { energy: 0, protein: 0, carbohydrates: 0, fat: 0 },
    meals: Object.entries(meals).map(([name, foods]) => ({
      name,
      note: '',
      items: Object.entries(foods).map(([food_id, amount]) => ({ food_id, amount, unit_id: '0' })),
    })),
  });
  const breakfast = { Breakfast: { egg: 50, oats: 50 } };
  // The change is the difference between this plan and one of the later versions: moved takes the
  // egg from breakfast to lunch, and more raises it from 50 to 200 grams.
  const before = planOf({ ...breakfast, Lunch: { tofu: 50 } });
  const moved = planOf({ Breakfast: { oats: 50 }, Lunch: { tofu: 50, egg: 50 } });
  const more = planOf({ Breakfast: { egg: 200, oats: 50 }, Lunch: { tofu: 50 } });
  // A day whose amounts were adjusted before the series changed. Its 40 grams of oats must survive
  // each change, as none of them touches the oats.
  const own = { Breakfast: { egg: 30, oats: 40 }, Lunch: { tofu: 50 } };
  const ownWithMore = { ...own, Breakfast: { egg: 200, oats: 40 } };

  // Adds a snack with two foods. The day in ownSnack already has a snack with one of them, so only
  // the nuts are missing there, and no second snack may appear. Its missing lunch must not come
  // back either.
  const snack = planOf({ ...breakfast, Lunch: { tofu: 50 }, Snack: { apple: 1, nuts: 20 } });
  const ownSnack = { ...breakfast, Snack: { apple: 1 } };
  const fullSnack = { ...breakfast, Snack: { apple: 1, nuts: 20 } };

  // Each row has the day's plan, the new version of the series, whose amounts win, the expected
  // day, and whether the change then counts as made. A moved egg arrives at lunch with the 50
  // grams of the series, not the day's own 30. Without a lunch it stays at breakfast, and the
  // change counts as not made.
  for (const [title, plan, after, winner, expected, isDone] of [
    ['adds a meal once if one day already had it', ownSnack, snack, 'theirs', fullSnack, true],
    ['moves a food', own, moved, 'theirs', { Breakfast: { oats: 40 }, Lunch: { tofu: 50, egg: 50 } }, true],
    ['leaves it where it is on days without that meal', breakfast, moved, 'theirs', breakfast, false],
    ["keeps a day's own amounts", own, more, 'theirs', own, false],
    ["replaces the series' amounts", own, more, 'mine', ownWithMore, true],
  ] as const)
    it(title, () => {
      // The day is passed separately from the old and new series, because it may differ from both.
      const result = withChange(planOf(plan), before, after, winner);
      assert.deepEqual(result, planOf(expected));
      // Checks the merged day rather than the original one: with "theirs" the egg stays at 30
      // grams instead of 200, so the change is reported as not made.
      assert.equal(hasChange(result, before, after), isDone);
    });

  // The series keeps tofu at lunch and loses it at dinner. The day has it only at dinner, so each
  // meal must be compared with its counterpart: the tofu goes from dinner and isn't added to
  // lunch.
  it('removes a food from dinner, though that day no longer has it at lunch', () => {
    const old = planOf({ Lunch: { egg: 50, tofu: 50 }, Dinner: { egg: 50, tofu: 50 } });
    const after = planOf({ Lunch: { egg: 50, tofu: 50 }, Dinner: { egg: 50 } });
    const day = planOf({ Lunch: { egg: 50 }, Dinner: { egg: 50, tofu: 50 } });
    assert.deepEqual(withChange(day, old, after), planOf({ Lunch: { egg: 50 }, Dinner: { egg: 50 } }));
  });

  // The day has no dinner to receive the egg. Taking it from breakfast and lunch anyway would
  // remove it from the day altogether, so the day stays as it is.
  it('keeps a food that moved from two meals to one that the day lacks', () => {
    const two = { Breakfast: { egg: 50, oats: 50 }, Lunch: { egg: 50, rice: 50 } };
    const old = planOf({ ...two, Dinner: { tofu: 50 } });
    const after = planOf({ Breakfast: { oats: 50 }, Lunch: { rice: 50 }, Dinner: { tofu: 50, egg: 50 } });
    assert.deepEqual(withChange(planOf(two), old, after), planOf(two));
  });

  it('removes the right one of two snacks', () => {
    const day = planOf({
      'Morning snack': { apple: 1 },
      Lunch: { tofu: 50 },
      'Afternoon snack': { shake: 1 },
    });
    // An object can't have the same key twice, so the snacks get different names first, which are
    // then cut to "snack". Lunch has no space and keeps its name.
    const meals = day.meals.map((meal) => ({ ...meal, name: meal.name.replace(/^\w+ /, '') }));
    const [old, after] = [
      { ...day, meals },
      { ...day, meals: meals.slice(1) },
    ];
    // Both snacks now have the same name, so only their foods can tell which one was removed. The
    // note makes the day differ from the series.
    assert.deepEqual(withChange({ ...old, note: 'Own' }, old, after).meals, after.meals);
  });
});

describe('the plans of a client', () => {
  let planId: string;
  // Assigns the plan for 11 March unless the fields say otherwise. They are spread last, so they
  // can replace the plan and the date as well.
  const assign = (fields: object) =>
    owner.set('nutrition_recurring', { nutrition_id: planId, nutrition_start_date: '2026-03-11', ...fields });
  // Together with the default start this gives five days, from 11 to 15 March.
  const everyDay = { 'is-recurring': 1, repeatype: 'daily', frequency: 1, end_date: '2026-03-15' };

  before(async () => {
    const plan = { name: 'Base', note: '', target: {}, meal: [{ name: 'Lunch', note: '', items: [] }] };
    planId = (await owner.set('nutrition_plan', plan)).nutrition_id;
    // Both clients get the same series, so that later tests can change one and check that the
    // other stays the same.
    await assign({ client_ids: [clientId, otherId], ...everyDay });
  });

  it('are on the chosen days, once each', async () => {
    // The days are Monday and Thursday. From Wednesday 20 May to Tuesday 2 June this gives 21, 25
    // and 28 May and 1 June.
    const weekly = { ...everyDay, repeatype: 'weekly', repeat_days: ['1', '4'], end_date: '2026-06-02' };
    const { nutrition_id } = await owner.set('nutrition_plan', { name: 'Twice', meal: [] });
    const fields = { nutrition_id, client_id: otherId, nutrition_start_date: '2026-05-20' };
    await assign({ ...fields, ...weekly });
    // The same series again, and then one of its days on its own, must not add a second plan to a
    // day that already has it.
    await assign({ ...fields, ...weekly });
    await assign({ ...fields, nutrition_start_date: '2026-05-21' });
    const days = (await daysOf(otherId)).filter(({ name }) => name === 'Twice');
    assert.deepEqual(
      days.map(({ assigned_date }) => assigned_date),
      ['2026-05-21', '2026-05-25', '2026-05-28', '2026-06-01'],
    );
  });

  // Includes the names that the next test gives to copies of the base plan, and leaves out plans
  // from other tests.
  const baseDaysOf = async (id: string) =>
    (await daysOf(id)).filter(({ name }) => ['Base', 'Less', 'Last days'].includes(name));
  const shown = (days: readonly Day[]) =>
    days.map(({ name, assigned_date }) => `${assigned_date?.slice(8)} ${name}`);

  it('can be changed for that client only, for a day or from then on', async () => {
    // The second and fourth of the five days are 12 and 14 March.
    const [, second, , fourth] = await baseDaysOf(clientId);
    // Sending cid saves a copy for this client, and is_recurring decides whether only this day
    // changes or also the later ones.
    const save = (day: Day | undefined, name: string, is_recurring: number) =>
      owner.set('nutrition_plan', {
        id: day?.id,
        cid: clientId,
        name,
        is_recurring,
        nutrition_assign_id: Number(day?.nutrition_assign_id),
      });
    await save(second, 'A little less', 0);
    const changed = (await daysOf(clientId)).find(({ name }) => name === 'A little less');
    // Saves once more with an id from before this save. The client then opens the plan by that
    // same id.
    await save(changed, 'Less', 0);
    const { name } = await client.get('nutrition_plan_details', { nutrition_id: changed?.id });
    assert.equal(name, 'Less', 'an older list opens the latest version');
    await save(fourth, 'Last days', 1);
    // The single change stays on the 12th, while the one from the 14th on includes the 15th. The
    // 13th lies between them and keeps the base plan.
    const expected = ['11 Base', '12 Less', '13 Base', '14 Last days', '15 Last days'];
    assert.deepEqual(shown(await baseDaysOf(clientId)), expected);
    assert.deepEqual(new Set((await baseDaysOf(otherId)).map(({ name }) => name)), new Set(['Base']));
    const plans: readonly Day[] = await owner.get('nutrition_plans');
    assert.ok(plans.some(({ id, name }) => id === planId && name === 'Base'));
    assert.ok(
      !plans.some(({ name }) => name === 'Less'),
      "the business's plans don't include clients' copies",
    );
    const mine: readonly Day[] = await client.get('get_client_nutrition_plans', { offset: 0, limit: 100000 });
    assert.ok(mine.some(({ name }) => name === 'Less'));
  });

  it('stay without a removed food when assigned again or emailed', async () => {
    const [nuts, berries] = [await food('Almonds'), await food('Blueberries')];
    const mealOf = (...foods: readonly { id: string }[]) => [
      { name: 'Lunch', note: '', items: foods.map(({ id }) => ({ ingredient_id: id, amount: 50 })) },
    ];
    const plan = { name: 'Nutty', note: '', target: {}, meal: mealOf(nuts, berries) };
    const { nutrition_id } = await owner.set('nutrition_plan', plan);
    // Assigns the plan to the other client, on a single day unless the fields make it a series.
    const give = (nutrition_start_date: string, fields: object = {}) =>
      assign({ nutrition_id, client_ids: [otherId], nutrition_start_date, ...fields });
    const foodsOn = async (date: string) => {
      const day = (await daysOf(otherId)).find((one) => one.name === 'Nutty' && one.assigned_date === date);
      const { foods } = await owner.get('nutrition_plan_details', {
        nutrition_id: day?.id,
        nutrition_assign_id: day?.nutrition_assign_id,
      });
      return foods[0].items.length;
    };
    // The series covers 1 and 2 July, and 5 July is assigned separately. The removal below starts
    // on the 1st and reaches the rest of its series, but not the 5th.
    await give('2026-07-01', { ...everyDay, end_date: '2026-07-02' });
    await give('2026-07-05');
    const [day] = (await daysOf(otherId)).filter(({ name }) => name === 'Nutty');
    const copy = { id: day?.id, cid: otherId, nutrition_assign_id: day?.nutrition_assign_id };
    const saved = await owner.set('nutrition_plan', {
      ...plan,
      ...copy,
      meal: mealOf(berries),
      is_recurring: 1,
    });
    assert.match(saved.kept_note, /: Sun 5 Jul\.$/, 'a separate assignment still has the removed food');

    // With "ask", the answer lists how the client's version differs from the plan, so that the
    // owner can choose before assigning it.
    const asked = await give('2026-07-10', { with_changes: 'ask' });
    assert.deepEqual(
      asked.changed_for.map(({ change }: { change: string }) => change),
      [`${nuts.name} removed`],
    );
    // The 10th gets the client's version without the nuts, and the 11th the plan of the business
    // with both foods. The email belongs to the first of them.
    await give('2026-07-10', { with_changes: 1, email_training_assigns: 1 });
    await give('2026-07-11', { with_changes: 0 });
    // Assigns the plan again with the changes and counts the clients who don't get them because
    // the day already has another version.
    const unchangedCount = async (day: string) => (await give(day, { with_changes: 1 })).unchanged_for.length;
    assert.deepEqual(
      [await unchangedCount('2026-07-10'), await unchangedCount('2026-07-11')],
      [0, 1],
      'already assigned without the changes on the second day',
    );
    // One food is left with the client's changes, and there are two without them.
    assert.deepEqual([await foodsOn('2026-07-10'), await foodsOn('2026-07-11')], [1, 2]);
    assert.equal(
      (await give('2026-07-10', { with_changes: 'ask' })).success,
      true,
      'no question if the client already has the plan on that day',
    );
    const outbox = await (await fetch(`${service.url}/outbox`)).text();
    // Finds the first link to an attached PDF on the outbox page. Without a match the address
    // stays empty, and the check of the text below fails.
    const [, address = ''] = /href="(\/outbox\/attached\/\d+)">[^<]+\.pdf</.exec(outbox) ?? [];
    const attachment = await (await fetch(`${service.url}${address}`)).arrayBuffer();
    const text = pagesOf(new Uint8Array(attachment)).join(' ');
    assert.deepEqual([text.includes('Blueberries'), text.includes(nuts.name)], [true, false]);

    // The changes are still offered after all days were removed.
    for (const row of (await daysOf(otherId)).filter(({ name }) => name === 'Nutty'))
      await owner.set('delete_training_item', {
        nutrition_id: row.id,
        nutrition_assign_id: row.nutrition_assign_id,
        client_id: otherId,
      });
    // The answer must equal the earlier one although none of the days exists any more, so the
    // changes can't be derived from the remaining days alone.
    assert.deepEqual((await give('2026-07-10', { with_changes: 'ask' })).changed_for, asked.changed_for);
    await give('2026-07-10', { with_changes: 1 });
    assert.equal(await foodsOn('2026-07-10'), 1);

    const change = { ...plan, id: nutrition_id, change_assigned: 1 };
    // Now the business removes the nuts as well, so its plan and the client's version agree and
    // there is nothing left to report.
    await owner.set('nutrition_plan', { ...change, meal: mealOf(berries) });
    assert.equal(await unchangedCount('2026-07-12'), 0, 'the plan itself no longer has the food');
    // Brings the nuts back into the plan of the business. The client's removal must have outlasted
    // the time when both were the same.
    await owner.set('nutrition_plan', change);
    assert.deepEqual((await give('2026-07-13', { with_changes: 'ask' })).changed_for, asked.changed_for);
  });

  it('are still offered with their changes if a day without them was removed last', async () => {
    const [oats, nuts] = [await food('Oats, rolled'), await food('Almonds')];
    const planOf = (...foods: readonly { id: string }[]) => ({
      name: 'Crunchy',
      meal: [{ name: 'Breakfast', items: foods.map(({ id }) => ({ ingredient_id: id, amount: 50 })) }],
    });
    const { nutrition_id } = await owner.set('nutrition_plan', planOf(oats, nuts));
    const give = (nutrition_start_date: string, with_changes?: string) =>
      assign({ nutrition_id, nutrition_start_date, with_changes, client_ids: [otherId] });
    await give('2026-08-01');
    await give('2026-08-02');
    const [first, second] = (await daysOf(otherId)).filter(({ name }) => name === 'Crunchy');
    // Removes the nuts on 1 August only. The day is spread after the plan, so its id and
    // assignment are sent along.
    await owner.set('nutrition_plan', { ...planOf(oats), ...first, cid: otherId });
    // The order matters: the day that still has the nuts is removed last, and must not replace
    // what is known from the first one.
    for (const day of [first, second])
      await owner.set('delete_training_item', { ...day, nutrition_id: day?.id, client_id: otherId });
    assert.equal((await give('2026-08-03', 'ask')).changed_for?.length, 1);
  });

  it('can be moved or removed, for a day or from then on', async () => {
    const [first, second, third] = await baseDaysOf(otherId);
    const shift = {
      is_nutrition_item: true,
      recurring_item_id: first?.nutrition_assign_id,
      shift_date: '2026-03-09',
    };
    // Moves only the first day, from 11 to 9 March. The test of the endless series expects to find
    // it there.
    await owner.set('shift_training_item', shift);
    const remove = (day: Day | undefined, is_recurring_deletion: string) =>
      owner.set('delete_training_item', {
        nutrition_id: day?.id,
        assigned_date: day?.assigned_date,
        client_id: otherId,
        is_recurring_deletion,
      });
    // Removes 12 March alone, so the series goes on with the 13th.
    await remove(second, '0');
    assert.deepEqual(shown(await baseDaysOf(otherId)), ['09 Base', '13 Base', '14 Base', '15 Base']);
    // Removes the 13th and the days after it. The moved day is earlier and stays.
    await remove(third, '1');
    assert.deepEqual(shown(await baseDaysOf(otherId)), ['09 Base']);
  });

  it('get changes on all days, and keep those of a single day', async () => {
    const [oats, nuts, salmon, tofu] = await Promise.all(
      ['Oats, rolled', 'Almonds', 'Salmon fillet', 'Tofu'].map(async (name) => (await food(name)).id),
    );
    const meals = (...lists: readonly (readonly [string, readonly string[]])[]) =>
      lists.map(([name, foods]) => ({
        name,
        note: '',
        items: foods.map((ingredient_id) => ({ ingredient_id, amount: 50, weight_unit_id: 0 })),
      }));
    const content = { name: 'Shared', note: '', target: {} };
    const whole = meals(['Breakfast', [oats, nuts]], ['Dinner', [salmon]]);
    const id = (await owner.set('nutrition_plan', { ...content, meal: whole })).nutrition_id;
    const fields = { nutrition_id: id, client_id: otherId, nutrition_start_date: '2026-03-10' };
    // Four days, from Tuesday 10 to Friday 13 March. The variables first, second, third and last
    // stand for them throughout this test, though the plans behind their ids change.
    await assign({ ...fields, ...everyDay, end_date: '2026-03-13' });
    const daysNow = async () => (await daysOf(otherId)).filter(({ name }) => /Shared|Wedding/.test(name));
    const [first, second, third, last] = await daysNow();
    // Returns the plan's name, followed by a list of food ids for each meal, so that a day can be
    // compared in one step.
    const planOn = async (visitor: Visitor, day?: Day) => {
      const request = { nutrition_id: day?.id, nutrition_assign_id: day?.nutrition_assign_id };
      const { name, foods } = await visitor.get('nutrition_plan_details', request);
      const idsOf = ({ items }: { items: { id: string }[] }) => items.map((item) => item.id);
      return [name, ...foods.map(idsOf)];
    };
    const change = (day: Day | undefined, plan: object, is_recurring = 0) =>
      owner.set('nutrition_plan', {
        ...content,
        ...plan,
        id: day?.id,
        cid: otherId,
        is_recurring,
        nutrition_assign_id: day?.nutrition_assign_id,
      });

    const wedding = meals(['Breakfast', [oats]], ['Dinner', [tofu, nuts]]);
    // Thursday gets a plan of its own, in which the nuts have moved from breakfast to dinner.
    await change(third, { name: 'Wedding', meal: wedding });
    // Changes the series from its first day on and returns the note about days that kept something
    // of their own.
    const noteAfter = async (plan: object) => (await change(first, plan, 1)).kept_note;
    const meal = meals(['Breakfast', [oats]], ['Dinner', [salmon]]);
    assert.equal(await noteAfter({ meal }), undefined, 'the other day has lost the nuts too');
    // Thursday has its own name, so it can't take the new one and is listed in the note.
    assert.match(await noteAfter({ meal, name: 'Shared again' }), /: Thu 12 Mar\.$/);
    // Restores the shared name, which the following checks expect.
    await noteAfter({ meal });
    assert.deepEqual(await planOn(owner, first), ['Shared', [oats], [salmon]]);
    assert.deepEqual(
      await planOn(owner, third),
      ['Wedding', [oats], [tofu]],
      'the nuts are removed from every meal',
    );
    assert.deepEqual(await planOn(owner, last), ['Shared', [oats], [salmon]]);

    // The business corrects its plan, and assigns it again to a client who already has it.
    const corrected = meals(['Breakfast', [oats, nuts]], ['Dinner', [tofu]]);
    // Replaces salmon with tofu and still contains the nuts that this client's days have lost.
    // Without change_assigned, days that are already assigned stay as they are.
    await owner.set('nutrition_plan', { id, ...content, meal: corrected });
    assert.deepEqual(
      await planOn(owner, last),
      ['Shared', [oats], [salmon]],
      'unchanged until the plan is assigned again',
    );
    // Puts 10 March in the past, so that assigning the plan again must leave that day alone.
    today = new Date(2026, 2, 11, 8);
    // The new range ends on the 12th, so the 13th keeps its salmon. The note lists the 10th
    // because it is over, and the next two days because they still differ from the plan, which has
    // nuts.
    const { kept_note } = await assign({ ...fields, ...everyDay, end_date: '2026-03-12' });
    assert.match(kept_note, /: Tue 10 Mar, Wed 11 Mar, Thu 12 Mar\.$/);
    assert.deepEqual(await planOn(owner, first), ['Shared', [oats], [salmon]], 'past days are never changed');
    assert.deepEqual(await planOn(owner, second), ['Shared', [oats], [tofu]], 'still without nuts');
    assert.deepEqual(await planOn(owner, last), ['Shared', [oats], [salmon]]);

    // The client has the plan on several days, but must be listed once.
    const { clients_assigned } = await owner.get('nutrition_plan_details', { nutrition_id: id });
    assert.deepEqual(
      clients_assigned.map(({ client_id }: { client_id: string }) => client_id),
      [otherId],
    );
    // With change_assigned, the correction also reaches the 13th, which the last assignment left
    // out.
    await owner.set('nutrition_plan', { id, ...content, note: 'Drink', meal: corrected, change_assigned: 1 });
    assert.deepEqual(await planOn(owner, last), ['Shared', [oats], [tofu]]);
    // The plan in turn moves the nuts, has them in two meals under new names, drops them and
    // brings them back. Dropping them must not make the service forget that this client's version
    // had lost them.
    for (const meal of [
      meals(['Breakfast', [oats]], ['Dinner', [tofu, nuts]]),
      meals(['Early', [oats, nuts]], ['Snack', [nuts, salmon]], ['Dinner', [tofu]]),
      meals(['Breakfast', [oats]], ['Dinner', [tofu]]),
      corrected,
    ]) {
      await owner.set('nutrition_plan', { id, ...content, meal, change_assigned: 1 });
      assert.ok(!(await planOn(owner, last)).flat().includes(nuts), 'the nuts never return, in any meal');
    }

    // Friday can't move to Thursday, because the client already has this plan there.
    const shift = { is_nutrition_item: true, recurring_item_id: last?.nutrition_assign_id };
    assert.match(
      (await owner.set('shift_training_item', { ...shift, shift_date: '2026-03-12' })).error,
      /already/,
    );
    // The next test counts its year from 10 March again.
    today = new Date(2026, 2, 10, 8);
  });

  it("continue without an end date, even after the business's plan is removed", async () => {
    const endless = { ...everyDay, repeatype: 'weekly', repeat_unlimited: 1, repeat_days: ['3'] };
    await assign({ client_id: otherId, ...endless });
    // Assigned twice on purpose: ending the series below must not leave a second one running.
    await assign({ client_id: otherId, ...endless });
    const last = async () => (await baseDaysOf(otherId)).at(-1)?.assigned_date;
    // Endless series are listed for a year ahead. The last Wednesday within a year of 10 March
    // 2026 is 10 March 2027.
    assert.equal(await last(), '2027-03-10');
    await owner.remove('nutrition_plan', planId);
    today = new Date(2026, 2, 18, 8);
    // Eight days later the list reaches one Wednesday further, although the plan it came from is
    // gone.
    assert.equal(await last(), '2027-03-17');
    const next = (await baseDaysOf(otherId)).find(({ assigned_date }) => assigned_date === '2026-03-18');
    const day = { nutrition_id: next?.id, assigned_date: next?.assigned_date, client_id: otherId };
    // Ends the series from 18 March on. The clock then moves another week, to show that no new
    // days are added.
    await owner.set('delete_training_item', { ...day, is_recurring_deletion: '1' });
    today = new Date(2026, 2, 25, 8);
    // The client's first day was moved there before.
    assert.equal(await last(), '2026-03-09', 'the series has ended, even though it was assigned twice');
  });

  it('are visible to the client, including the PDF, unless the business hides them', async () => {
    const nutrition_id = (await baseDaysOf(clientId))[0]?.id;
    const pdf = `${service.url}/pts/clientnutrition/export/?id=${nutrition_id}&mode=pdf&hapi_token=${client.token}`;
    // Checks both ways to a plan: its details and the exported file. The content type shows
    // whether a PDF was really returned.
    const isShown = async () => [
      !(await client.ask('get', 'nutrition_plan_details', { nutrition_id })).error,
      (await fetch(pdf)).headers.get('Content-Type') === 'application/pdf',
    ];
    assert.deepEqual(await isShown(), [true, true]);
    await owner.set('client_area_settings', { hide_nutrition: 1 });
    assert.deepEqual(await isShown(), [false, false]);
  });

  it('reject invalid assignments', async () => {
    // The base plan was removed by an earlier test, so another plan of the business is used.
    const again = (await owner.get('nutrition_plans'))[0].id;
    // Each attempt has one fault: no clients, a start a century ago, a series without an end, an
    // unknown interval, or no matching weekday. The rest of the request is filled in by assign.
    const attempts: readonly object[] = [
      { client_ids: [] },
      { client_id: otherId, nutrition_start_date: '1926-03-11' },
      { client_id: otherId, 'is-recurring': 1, repeatype: 'daily' },
      { client_id: otherId, 'is-recurring': 1, repeatype: 'hourly', repeat_unlimited: 1 },
      // There is no Monday between a Wednesday and the following Sunday.
      { client_id: otherId, ...everyDay, repeatype: 'weekly', repeat_days: ['1'] },
    ];
    for (const fields of attempts)
      assert.ok((await assign({ nutrition_id: again, ...fields })).error, JSON.stringify(fields));
  });
});
