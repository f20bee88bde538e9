/*
 * Checks the plan form through its public functions: saved items go in by `toForm`, are changed by
 * the group helpers and come out by `toSave`. Comparing the saved format avoids the form's keys,
 * which are created anew for each entry. The cases cover unchanged round trips, group numbering,
 * defaults, the size limit of supersets and reordering.
 */
import type { QzPlanItem } from '../qz-plan';
import { withColumn, withSet, withoutSet } from '../sets/sets';
import {
  type PlanForm,
  newGroup,
  toForm,
  toSave,
  withEntry,
  withMember,
  swapWithNext,
  withoutMember,
} from './plan-form';

/**
 * A single exercise in group 1 unless `fields` says otherwise. It has no `exercise_sets`, as
 * `toSave` leaves them out when there are no rows.
 */
const item = (name: string, fields: QzPlanItem = {}): QzPlanItem => ({
  name,
  notes: '',
  mode: 'single',
  exercise_id: null,
  batch_id: 1,
  ...fields,
});
/**
 * One set, with its cells in the order written.
 */
const row = (cells: Readonly<Record<string, number | string>>) =>
  Object.entries(cells).map(([name, value]) => ({ name, value }));
/**
 * The saved exercises by group number, so '1' is the first group.
 */
const saved = (form: PlanForm) => toSave(form)['exercises'] as Readonly<Record<string, QzPlanItem[]>>;

describe('a plan in the builder', () => {
  it.each<[string, readonly QzPlanItem[]]>([
    ['an exercise of the library', [item('Squat', { exercise_id: '7', notes: 'Slow.\nDeep.' })]],
    ['a circuit', [item('Finisher', { mode: 'circuit', notes: '10 push-ups\n200 m run' })]],
    [
      'a superset',
      [
        item('Row', { mode: 'superset', exercise_sets: [row({ kg: 62.5, Reps: 8, 'REST (SEC)': 0 })] }),
        item('Plank', { mode: 'superset', exercise_sets: [row({ 'Time (min:sec)': 95 })] }),
        item('Run', { mode: 'superset' }),
      ],
    ],
    ['a superset with one exercise left', [item('Row', { mode: 'superset' })]],
    [
      'every measurement',
      [
        item('Sled', {
          exercise_sets: [
            row({ lbs: 90, kph: 9.5, mph: 6, 'RPE (0-10)': 7.5, 'Not applicable (skip)': '' }),
            row({ lbs: 0, kph: 0, mph: 0, 'RPE (0-10)': 0, 'Not applicable (skip)': '' }),
          ],
        }),
      ],
    ],
  ])('keeps %s unchanged', (_, items) => {
    const plan = {
      name: 'Lower body A',
      qz_start_notes: 'Warm up\nwell',
      qz_end_notes: '',
      service_category_id: '3',
      exercises: items,
    };
    // The title is saved under another name than it is read. The category '9' passed to `toForm`
    // is ignored, because an existing plan keeps its own, '3'.
    expect(toSave(toForm(plan, '9'))).toEqual({
      qz_workout_name: 'Lower body A',
      qz_start_notes: 'Warm up\nwell',
      qz_end_notes: '',
      service_category_id: '3',
      exercises: { '1': items },
    });
  });

  // Group ids arrive out of order, with gaps, and as both strings and numbers.
  it('numbers the groups in order', () => {
    const exercises = [
      ...[item('c', { batch_id: '10' }), item('a', { batch_id: 1 })],
      ...[item('b', { batch_id: 2 }), item('d', { batch_id: '10' })],
    ];
    const names = Object.entries(saved(toForm({ exercises }))).map(([number, items]) => [
      number,
      ...items.map(({ name, mode, batch_id }) => `${name} ${mode} ${batch_id}`),
    ]);
    // 10 sorts after 2, so by number and not as text, and becomes group 3. Its first item `c`
    // turns into a superset because `d` shares the group; `d` keeps its own mode.
    expect(names).toEqual([
      ['1', 'a single 1'],
      ['2', 'b single 2'],
      ['3', 'c superset 3', 'd single 3'],
    ]);
  });

  it.each([
    ['others', ''],
    ['4', '4'],
    [undefined, ''],
  ])('starts with one exercise, in category %s', (categoryId, service_category_id) => {
    const form = toForm(undefined, categoryId);
    expect(form.service_category_id).toBe(service_category_id);
    expect(saved(form)).toEqual({ '1': [item('')] });
    // Without groups, `exercises` is an empty object, not a missing field.
    expect(saved({ ...form, groups: [] })).toEqual({});
  });

  it('allows 25 more exercises in a superset', () => {
    let group = newGroup('single');
    // One entry plus 25 members makes 26. The last five calls add nothing.
    for (let i = 0; i < 30; i += 1) group = withMember(group);
    expect(group.entries).toHaveLength(26);
    expect(group.entries.every(({ mode }) => mode === 'superset')).toBe(true);
    // Removes the second entry until the lead is left. The lead keeps the superset mode that
    // `withMember` gave it.
    while (group.entries.length > 1) group = withoutMember(group, group.entries[1].key);
    expect(saved({ ...toForm(), groups: [group] })['1']).toEqual([item('', { mode: 'superset' })]);
  });

  it('moves exercises within a superset with their notes and sets', () => {
    // Two sets, of which `withoutSet` removes one below.
    const sets = withSet(withSet(toForm().groups[0].entries[0].sets));
    const exercises = ['a', 'b', 'c'].map((name) => item(name, { mode: 'superset', exercise_id: name }));
    let group = toForm({ exercises }).groups[0];
    group = withEntry(group, group.entries[1].key, { notes: 'Both sides', sets: withoutSet(sets, 0) });
    // a, b, c becomes b, a, c and then b, c, a. `toForm` had made the lead `a` single, so the
    // first swap must mark it as a superset again before it moves down.
    group = swapWithNext(swapWithNext(group, 0), 1);
    const items = saved({ ...toForm(), groups: [group] })['1'];
    expect(items.map(({ name, mode, exercise_id }) => `${name} ${mode} ${exercise_id}`)).toEqual([
      ...['b superset b', 'c superset c', 'a superset a'],
    ]);
    expect(items[0]).toMatchObject({
      notes: 'Both sides',
      exercise_sets: [row({ kg: 0, Reps: 0, 'REST (SEC)': 0 })],
    });
    // Column 0 was `kg` with 0. Skipping it replaces the value with an empty text, and the other
    // columns stay.
    const skipped = withColumn(group.entries[0].sets, 0, 'Not applicable (skip)');
    expect(
      saved({ ...toForm(), groups: [withEntry(group, group.entries[0].key, { sets: skipped })] })['1'][0]
        .exercise_sets,
    ).toEqual([row({ 'Not applicable (skip)': '', Reps: 0, 'REST (SEC)': 0 })]);
  });
});
