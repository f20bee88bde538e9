/*
 * Creates two records, each with its own loader, for the default sets and the measurement types.
 * It calls `inject`, so it must run in an injection context.
 */
import { inject } from '@angular/core';
import { OneRecord } from '@core/data/one-record';
import { ExerciseService } from '../library/exercise.service';
import type { PlanSets } from '../plan-exercise';

const NO_VALUES: PlanSets = { names: [], values: [], records: {} };

/** The default sets of a new exercise, and the available measurements. */
export function injectSetBasics() {
  const exercises = inject(ExerciseService);
  const defaults = new OneRecord('sets', async () => {
    const values = await exercises.getDefaultMeasurementValues();
    // Throwing turns a missing answer into a failed load instead of an empty record.
    if (!values) throw new Error('No default values');
    // Without an 'all' entry, the empty names, values and records remain.
    return { ...NO_VALUES, ...(values['all'] as PlanSets | undefined) };
  });
  const types = new OneRecord('measurements', async () => {
    const names = await exercises.getMeasurementTypes();
    if (!names) throw new Error('No measurement types');
    return names;
  });
  return { defaults, types };
}
