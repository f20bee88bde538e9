/*
 * Checks that converting a plan entry to the form and back loses nothing, and that the number of
 * sets, the measurements and deletions behave as the editor needs. Most cases start from one
 * superset of two exercises with two sets each, and read the results back as saved values.
 */
import type { PlanSets } from '../../plan-exercise';
import { withColumn } from '../../sets/sets';
import { PlanEntry, newEntry, withoutExercises } from '../plan-entry';
import { aligned, measurementsFor, toEntry, toForm, withAdded } from './exercise-form';

const DEFAULTS: PlanSets = { names: ['Weight', 'Reps'], values: [['0 kg', '10']], records: {} };
const TYPES = { W: 'Weight', T: 'Time', R: 'Reps', NA: 'Not Applicable (Skip)' };

/**
 * The `records` entry has no column of its own; it is there to show that saving carries it along.
 */
const sets = (...values: string[][]): PlanSets => ({
  names: ['Weight', 'Reps', 'Rest Period'],
  values,
  records: { kept: 1 },
});
const press = new PlanEntry({
  id: '1',
  name: 'Bench press',
  note: 'Slowly',
  type: 'Supersets',
  exercises_count: 2,
  sets: sets(['40 kg', '8-10', '1m 30s'], ['42.5 kg', '8', '0m 0s']),
  sub_exercises: [
    { id: '2', exercises_count: 2, sets: sets(['35 lbs', '12', '2m 0s'], ['35 lbs', '10', '2m 0s']) },
  ],
});
/**
 * The values of the main exercise come first, followed by those of its sub exercises.
 */
const values = (entry: PlanEntry) =>
  [entry, ...(entry.sub_exercises ?? [])].map((each) => (each.sets as PlanSets).values);

describe('an exercise of an older plan', () => {
  it('is unchanged if saved without edits', () => {
    expect(toEntry(toForm(press, DEFAULTS))).toEqual(press);
  });

  // A type is recognised by its key as well as its name, and an unknown one becomes "Sets". The
  // count "some" is not a number, so the two existing rows decide. With no sets and a count of 0,
  // the single default row gives 1.
  it.each([
    [{ type: 'Circuits/Rounds', exercises_count: '5' }, { type: 'Circuits/Rounds', exercises_count: 5 }, 1],
    [{ type: 'CircuitsRounds', exercises_count: 3 }, { type: 'Circuits/Rounds', exercises_count: 3 }, 1],
    [{ type: 'Strength', exercises_count: 'some' }, { type: 'Sets', exercises_count: 2 }, 2],
    [{ type: 'Sets', exercises_count: 4 }, { type: 'Sets', exercises_count: 4 }, 4],
    [{ type: 'Sets', exercises_count: 0, sets: [] }, { type: 'Sets', exercises_count: 1 }, 1],
  ])('of %j gets the given number of sets', (given, saved, rows) => {
    const entry = toEntry(toForm(new PlanEntry({ ...press, ...given }), DEFAULTS));
    expect(entry).toMatchObject(saved);
    expect(values(entry).map((each) => each.length)).toEqual([rows, rows]);
  });

  it('keeps its first set when changed to a circuit and back', () => {
    const circuit = aligned({ ...toForm(press, DEFAULTS), kind: 'CircuitsRounds' });
    const back = aligned({ ...circuit, kind: 'Sets' });
    // The circuit keeps only the row with 40 kg, while the count stays 2. Changing back therefore
    // repeats that row, and the 42.5 kg of the second set is lost.
    expect(values(toEntry(back))[0]).toEqual([press, press].map((entry) => values(entry)[0][0]));
    const added = toEntry(withAdded(back, [newEntry(new PlanEntry({ id: '3' }), DEFAULTS)], DEFAULTS));
    expect(values(added)[2]).toEqual([
      ['0 kg', '10'],
      ['0 kg', '10'],
    ]);
  });

  it('offers measurements not used by other columns, and always "not applicable"', () => {
    const table = toForm(press, DEFAULTS).parts[0].sets;
    expect(measurementsFor(table, TYPES)).toEqual(['Time', 'Not Applicable (Skip)']);
    // Skipping the first column frees "Weight" for use again, whereas "Reps" is still taken by the
    // second.
    const skipped = withColumn(table, 0, 'Not Applicable (Skip)', true);
    expect(measurementsFor(skipped, TYPES)).toEqual(['Weight', 'Time', 'Not Applicable (Skip)']);
  });

  it('disappears when deleted from the library, even inside a superset', () => {
    const plan = [press, new PlanEntry({ id: '2' }), new PlanEntry({ id: '3' })];
    const left = withoutExercises(plan, ['2']);
    expect(left.map(({ id, sub_exercises }) => [id, sub_exercises?.length])).toEqual([
      ['1', 0],
      ['3', 0],
    ]);
  });
});
