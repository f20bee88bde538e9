/*
 * Follows a location and a category through use, removal and return, with the same test for both.
 * One entry is used by two events and the other only by a template, because removal treats them
 * differently. The order of steps matters, since each check relies on what the earlier ones saved.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import { newClass, read, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';

interface Row {
  readonly id: string;
  readonly is_removed: 0 | 1;
  readonly uses: object;
}

for (const [code, list, field] of [
  ['event_location', 'eventslocations', 'location_id'],
  ['event_category', 'eventscategories', 'category_id'],
] as const)
  it(`events keep a removed ${code}, and it returns when added again`, async (t) => {
    const service = await openService({ now: () => new Date(2026, 2, 10, 8) });
    t.after(() => service.close());
    const owner = await service.visitor.signIn('owner@example.com');
    const add = async (name: string) => (await owner.set(code, { name, is_class: 1 })).success as string;
    const rowOf = async (id: string) => (await owner.get(list)).find((row: Row) => row.id === id);
    const [used, unused] = [await add('Roof'), await add('Garden')];
    const past = await save(owner, newClass({ date: '2026-03-09', [field]: used }));
    const upcoming = await save(owner, newClass({ [field]: used }));
    const other = await save(owner, newClass());
    // The class of 9 March lies before the clock's 10 March and the other one after it; the class
    // without an entry isn't counted.
    assert.deepEqual((await rowOf(used)).uses, { past: 1, upcoming: 1, templates: [] });
    await owner.set('service_session_template', {
      name: 'First look',
      rate: 0,
      duration_m: 30,
      [field]: unused,
    });
    assert.deepEqual((await rowOf(unused)).uses, { past: 0, upcoming: 0, templates: ['First look'] });

    for (const id of [used, unused]) await owner.remove(code, id);
    // Events still name the first entry, so it stays listed as removed; the second was only in a
    // template and is gone.
    assert.deepEqual([(await rowOf(used)).is_removed, await rowOf(unused)], [1, undefined]);
    const sortedBy = (record: object) => (record as Record<string, string>)[field];
    assert.equal(sortedBy(await read(owner, past.id)), used);

    // Another phone may still offer them.
    for (const gone of [used, unused])
      for (const change of [{}, { eid: other.id }])
        assert.match(
          (await owner.set('event', newClass({ [field]: gone, ...change }))).errors?.toString() ?? '',
          /no longer exists\. Please choose another one/,
        );
    // An event that already has the removed entry can be saved with it, unlike the other event
    // above.
    assert.equal(sortedBy(await save(owner, newClass({ [field]: used, eid: upcoming.id }))), used);
    const template = { name: 'Second look', rate: 0, duration_m: 30, [field]: used };
    await owner.set('service_session_template', template);
    const templates: (typeof template)[] = await owner.get('sessiontemplates');
    // A template can't take up a removed entry: it is saved with none.
    assert.equal(sortedBy(templates.find(({ name }) => name === template.name) ?? {}), '');

    // The same name brings back the old id, so past events fit it again.
    assert.equal(await add('Roof'), used);
    assert.equal((await rowOf(used)).is_removed, 0);
  });
